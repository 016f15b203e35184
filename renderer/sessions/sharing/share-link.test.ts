/*
 * Runs createShareLink against a fake bridge, with spies for the clipboard and the callbacks. The
 * tests follow a link from the first choice to the copy, and through an early end, a failed end
 * and refused audio. The last one checks the texts and addresses that are made for a link.
 */
import { expect, test, vi } from 'vitest';
import type { SessionShareLink } from '../../../main/library/records/session-share.ts';
import { fakeBridge, later, settle } from '../../kit/page.fixture.ts';
import { shareAddress, shareContents } from '../../kit/sessions/share-contents.ts';
import { createShareLink } from './share-link.ts';

const LINK: SessionShareLink = {
  url: 'https://noriva.test/s/1',
  transcript: true,
  audio: false,
  audioOffered: true,
};

/**
 * `answer` stands for the back end's reply to a share request: it may return a link, return a
 * promise or throw. By default sharing gives LINK and stopping succeeds.
 */
function start(answer: (change: object) => unknown = () => LINK, stopped = () => {}) {
  const { api, callsOf } = fakeBridge({
    'library.shareSession': (_id: string, change: object) => answer(change),
    'library.stopSharing': stopped,
  });
  const copyText = vi.fn(async () => {});
  const onCopied = vi.fn();
  const onStopFailed = vi.fn();
  const share = createShareLink({ library: api.library, sessionId: 's', copyText, onCopied, onStopFailed });
  return {
    share,
    onStopFailed,
    copyText,
    onCopied,
    // Drops the session id and keeps what each request asked to change.
    asked: () => callsOf('library.shareSession').map(([, change]) => change),
  };
}

test('a link is made with what was chosen, and only once it is copied', async () => {
  const { share, copyText, onCopied, asked } = start();
  await share.show(false);
  await share.choose('transcript', true);
  // Without a link, choosing moves the switch and sends nothing.
  expect([share.state.get().open, asked()]).toEqual([true, []]);
  await share.copy();
  expect(asked()).toEqual([{ transcript: true, audio: false }]);
  expect(copyText).toHaveBeenCalledWith(LINK.url);
  expect(onCopied).toHaveBeenCalledOnce();
  expect(share.state.get()).toMatchObject({ open: false, link: LINK });
});

test('a link that was ended doesn’t come back through a late answer', async () => {
  const answer = later<SessionShareLink>();
  const { share, copyText, onCopied } = start(() => answer.promise);
  await share.show(false);
  // Not awaited, so that the request is still open when the link is ended.
  const copying = share.copy();
  await share.stop();
  // The answer comes after `stop` has raised the count of endings, so `copy` finds itself outdated
  // and neither keeps nor copies the link.
  answer.answer(LINK);
  await copying;
  expect(share.state.get()).toMatchObject({ busy: false, open: false });
  expect(share.state.get().link).toBeUndefined();
  expect(copyText).not.toHaveBeenCalled();
  expect(onCopied).not.toHaveBeenCalled();
});

test('whoever ended a link and left the page hears that it goes on', async () => {
  const { share, onStopFailed } = start(undefined, () => {
    throw new Error('Noriva could not be reached.');
  });
  await share.stop();
  expect(onStopFailed.mock.calls).toEqual([['Noriva could not be reached.']]);
});

test('sound that can’t be shared is no longer offered', async () => {
  const { share } = start((change) => {
    // Just changes to the audio are refused, so opening the panel and changing the transcript
    // still work. The text matters: the refusal is recognised by comparing it with the translated
    // message.
    if ('audio' in change) throw new Error('Audio can’t be shared for this session.');
    return LINK;
  });
  await share.show(true);
  await share.choose('audio', true);
  await settle();
  // The refusal also corrects the link that is held, which offered audio until then.
  expect(share.state.get()).toMatchObject({
    problem: 'Audio can’t be shared for this session.',
    choices: { transcript: true, audio: false },
    link: { audioOffered: false },
  });
  // The next choice clears the old problem.
  await share.choose('transcript', false);
  expect(share.state.get().problem).toBeUndefined();
});

test('a link says what it shows, and where to begin', () => {
  expect(shareContents({ transcript: true, audio: true })).toBe('Notes, transcript and audio');
  expect(shareContents({ transcript: false, audio: false })).toBe('Notes only');
  // Seconds are rounded down, so 59,999 ms gives 59. A start of 0 is still written, and just
  // undefined leaves it out.
  expect([undefined, 0, 59_999].map((ms) => shareAddress('/s', ms))).toEqual(['/s', '/s?t=0', '/s?t=59']);
});
