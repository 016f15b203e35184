/*
 * Runs the panel's page logic without a window: messages from the core are played in by hand, and
 * what the page sends back is recorded and compared. Time moves just when a test advances its
 * clock, so limits can be checked to the millisecond. The tests cover the tooltip, cards under the
 * pointer, notes, missed transcript lines and questions with files.
 */
import { expect, test } from 'vitest';
import { createTranslator } from '../../catalogs/translator.ts';
import { createHandClock } from '../../main/base/fixtures/hand-clock.fixture.ts';
import type { LivePanelLine } from '../../main/live/live-meeting.ts';
import type { ToPage } from '../../main/live/panel/panel-bridge.ts';
import type { PanelMeeting, PanelState } from '../../main/live/panel/panel-messages.ts';
import { createPanelPage } from './panel-page.ts';
import { missedMinutes } from './transcript/missed-lines.ts';
import { transcriptRows } from './transcript/transcript-rows.ts';

/**
 * Makes a new page with its own clock and records for each test, so nothing carries over between
 * them.
 */
function setUp() {
  const clock = createHandClock();
  const core: { [Name in keyof ToPage]?: (...fields: ToPage[Name]) => void } = {};
  // Keeps the listener that the page registers under its message's name, so a test can call
  // `core.notes` or `core.ask` as if the core had sent it.
  const on =
    <Name extends keyof ToPage>(name: Name) =>
    (listener: (typeof core)[Name]) =>
      (core[name] = listener);
  const sent: Record<'act' | 'meeting' | 'reading' | 'pointer' | 'tooltip', unknown[]> = {
    act: [],
    meeting: [],
    reading: [],
    pointer: [],
    tooltip: [],
  };
  const send = (name: keyof typeof sent) => (message: unknown) => sent[name].push(message);
  const page = createPanelPage({
    ...clock,
    t: createTranslator('en-US'),
    bridge: {
      onState: on('state'),
      onLive: on('live'),
      onLevel: on('level'),
      onIcon: on('icon'),
      onNotes: on('notes'),
      onAsk: on('ask'),
      onAskAdded: on('askAdded'),
      onFlushNotes: on('flushNotes'),
      // Just names ending in `.pdf` have a path here. The empty answer for others lets a test add
      // a file that can't be attached.
      pathFor: ({ name }) => (name.endsWith('.pdf') ? `C:\\Plans\\${name}` : ''),
      act: send('act'),
      meeting: send('meeting'),
      reading: send('reading'),
      pointer: send('pointer'),
      tooltip: send('tooltip'),
    },
  });

  // `expanded` tells an open panel from a folded one, so showing the same meeting without it is
  // how the tests fold.
  const show = (state: PanelState, expanded = false) => core.state?.(state, expanded, 'right');
  // `at` is the clock's time at the call, so the running time starts from 7 seconds whenever a new
  // state is shown.
  const meeting = (fields: Partial<PanelMeeting> = {}): PanelMeeting => ({
    kind: 'meeting',
    meetingId: 'one',
    app: 'Zoom',
    seconds: 7,
    at: clock.now(),
    paused: false,
    devices: { inputs: [], microphone: null, meetingAudio: 'all', appAudio: false },
    ...fields,
  });
  const hear = (...lines: LivePanelLine[]) => core.live?.({ meetingId: 'one', lines, liveText: 'on' });
  // Throws instead of answering undefined, so a test that forgot to show a meeting fails here with
  // a clear message.
  function shown() {
    const kept = page.meetingShown.get();
    if (!kept) throw new Error('No meeting is shown.');
    return kept;
  }
  return { page, clock, core, sent, show, meeting, hear, shown };
}

/**
 * The second gives the line its id, words and times, so an expected row can be read straight from
 * its number.
 */
const line = (second: number, speaker = 'You'): LivePanelLine => ({
  id: `at ${second}`,
  speaker,
  text: `Words ${second}`,
  startAt: second * 1000,
  endAt: second * 1000,
});
/**
 * Words still being spoken: a partial line with neither a speaker nor times.
 */
const GREY: LivePanelLine = { id: 'grey', speaker: '', text: 'and so', partial: true };
const document = (number: number) => new File(['%'], `${number}.pdf`);

test('the tooltip follows the hovered pill, and a lost source needs no hover and beats another call', () => {
  const { page, clock, sent, show, meeting, hear } = setUp();
  show(meeting());
  hear(line(1, 'Speaker 2'));
  page.hover(true);
  hear(line(1), GREY);
  // One second takes the title from 0:07 to 0:08. By then the unfinished words have replaced the
  // finished line.
  clock.pass(1_000);
  expect([sent.tooltip[0], sent.tooltip.at(-1)]).toEqual([
    { title: 'Zoom · 0:07', line: 'Speaker 2: Words 1' },
    { title: 'Zoom · 0:08', line: 'and so', inProgress: true },
  ]);
  // A pause stops showing the unfinished words, so the last finished line returns.
  show(meeting({ paused: true, seconds: 3600 }));
  expect(sent.tooltip.at(-1)).toEqual({ title: 'Paused · 1:00:00', line: 'You: Words 1' });

  const otherCall = { app: 'Slack', included: true };
  // Empties the record, so what follows shows just what the other call causes: the hover ends, the
  // tooltip is taken away once, and the passing second sends nothing more.
  sent.tooltip.length = 0;
  show(meeting({ otherCall }));
  clock.pass(1_000);
  expect([sent.pointer, sent.tooltip]).toEqual([[true, false], [null]]);
  // Nothing hovers now, yet the missing sound brings the tooltip back. Without an application's
  // name the title falls back to "Meeting".
  show(meeting({ otherCall, app: null, note: { kind: 'sourceUnavailable', source: 'both' } }));
  expect(sent.tooltip.at(-1)).toEqual({ title: 'Meeting · 0:07', line: expect.stringContaining('No audio') });
});

test('a card that comes under the pointer is held, and the choices stay open for their own application', () => {
  const { page, sent, show, meeting } = setUp();
  show({ kind: 'prompt', app: 'Zoom', mode: 'confirm' });
  page.point(true);
  page.choicesOpen.set(true);
  show({ kind: 'prompt', app: 'Zoom', mode: 'ask' });
  expect(page.choicesOpen.get()).toBe(true);
  show({ kind: 'prompt', app: 'Slack', mode: 'countdown' });
  expect(page.choicesOpen.get()).toBe(false);

  // The repeated Webex call is still the same card, so it isn't held again, while Arc is a new
  // one. That makes two holds for three states. The pointer then leaves, so the last card isn't
  // held.
  for (const app of ['Webex', 'Webex', 'Arc']) show(meeting({ otherCall: { app, included: true } }));
  page.point(false);
  show({ kind: 'mistake', meetingId: 'one' });
  expect(sent.act).toEqual(['holdPrompt', 'holdOtherCall', 'holdOtherCall', 'releaseOtherCall']);
});

test('folding sends what is typed at once, and notes of another meeting never reach the field', () => {
  const { page, core, sent, show, meeting } = setUp();
  // These three fields are all that the test gives the notes as their text area.
  const field = { value: '', selectionStart: 0, selectionEnd: 0 };
  page.notes.attach(field);
  show(meeting(), true);
  // Its higher revision doesn't help: the meeting's id decides, and the field stays unready.
  core.notes?.({ meetingId: 'other', rev: 9, text: 'Not ours' });
  expect(page.notes.ready.get()).toBe(false);
  core.notes?.({ meetingId: 'one', rev: 2, text: 'Ours' });
  field.value += ' too';
  page.notes.typed();
  // No time passes between typing and folding, so the edit is sent by the fold itself. It names
  // revision 2, the one it was typed on.
  show(meeting());
  expect(sent.meeting).toEqual([{ type: 'notesEdit', meetingId: 'one', baseRev: 2, text: 'Ours too' }]);
});

// One millisecond short of two minutes away counts as nothing missed. From there the minutes come
// from the talk: 329 s is 5.48 minutes and gives 5, 330 s is 5.5 and gives 6, and 30 s still gives
// 2.
test.each([
  [119_999, 330, undefined],
  [120_000, 30, 2],
  [120_000, 329, 5],
  [120_000, 330, 6],
])('after %i ms away and %i s of talk, the minutes missed are %s', (away, seconds, minutes) => {
  const { clock, sent, show, meeting, hear, shown } = setUp();
  show(meeting(), true);
  hear(line(0));
  show(meeting());
  hear(line(0), line(1), line(1 + seconds), GREY);
  clock.pass(away);
  show(meeting(), true);
  const { missed } = shown().reader.view.get();
  expect(missed && missedMinutes(missed)).toBe(minutes);
  // Opening and folding send true and false. On return, reading starts again at once just when
  // nothing was missed.
  expect(sent.reading).toEqual([true, false, !minutes]);

  // Going to the newest line counts as reading again, and changing to the notes ends it.
  shown().reader.toNewest();
  shown().reader.showTab('notes');
  expect(sent.reading.slice(-2)).toEqual([true, false]);
});

test('a speaker is named again after a pause and where the missed lines begin', () => {
  const { clock, show, meeting, hear, shown } = setUp();
  const keys = (...lines: LivePanelLine[]) =>
    transcriptRows(lines, shown().reader.view.get()).map(({ key }) => key);
  show(meeting(), true);
  hear(line(1), line(2), GREY);
  show(meeting({ paused: true }), true);
  show(meeting());
  const lines = [line(1), line(2), line(3), line(4), GREY];
  hear(line(1), line(2));
  hear(line(1), line(2), line(4));
  clock.pass(120_000);
  show(meeting(), true);
  // All the finished lines are by the same speaker, yet the name returns after the pause and again
  // after the missed mark. The unfinished line gets no name.
  expect(keys(...lines)).toEqual([
    'name:at 1',
    'line:at 1',
    'line:at 2',
    'pause:at 2:7',
    'name:at 3',
    'line:at 3',
    'missed',
    'name:at 4',
    'line:at 4',
    'line:grey:at 4',
  ]);
  // A line without a speaker gets no name row, even right after the missed mark.
  expect(keys(line(9, ''))).toEqual(['missed', 'line:at 9']);
});

test('only the card that is shown takes an answer; it is tried again without files, and added once', async () => {
  const { core, sent, show, meeting, shown } = setUp();
  show(meeting(), true);
  const { ask } = shown();
  await ask.files.add([document(1), document(2)]);
  // A blank question is allowed because files are attached. It is sent empty, and the card shows
  // the files' names in its place.
  ask.askQuestion(' ');
  // A function and not a value, since each answer can replace the card in the store.
  const card = () => ask.shown.get().card;
  const asked = { meetingId: 'one', requestId: card()?.requestId ?? '', question: '1.pdf, 2.pdf' };

  // The id belongs to another request, so the card has no finished answer yet and adding to the
  // notes sends nothing.
  core.ask?.({ ...asked, requestId: 'earlier', text: 'Old', status: 'done' });
  ask.addToNotes();
  core.ask?.({ ...asked, text: '', status: 'failed', error: 'No network' });
  // Sends the same request id again with the shown question, but with no files.
  ask.retry();
  core.ask?.({ ...asked, text: 'Friday', status: 'done' });
  // Arrives after the finished answer and must not replace "Friday" with "Fri".
  core.ask?.({ ...asked, text: 'Fri', status: 'streaming' });
  // The second press in each round is ignored while the first awaits its answer. A refusal lets
  // the answer be added again, so two rounds send two messages and not four.
  for (const ok of [false, true]) {
    ask.addToNotes();
    ask.addToNotes();
    core.askAdded?.('one', asked.requestId, ok);
  }
  show(meeting());
  expect(card()).toMatchObject({ question: asked.question, text: 'Friday', status: 'done', notes: 'added' });
  expect(sent.meeting).toMatchObject([
    { question: '', files: [{ path: 'C:\\Plans\\1.pdf' }, { path: 'C:\\Plans\\2.pdf' }] },
    { ...asked, files: [] },
    { type: 'askAddToNotes' },
    { type: 'askAddToNotes' },
  ]);
  ask.closeAsk();
  expect(sent.act).toEqual(['askWide', 'askNarrow']);
});

test('a question that is too long stays with its files, through a fold but not into the next meeting', async () => {
  const { sent, show, meeting, shown } = setUp();
  show(meeting(), true);
  const { ask } = shown();
  ask.openField();
  // Twelve files are offered. The text file has no path and is refused, and of the eleven
  // documents ten fit, so each reason leaves one note.
  await ask.files.add([
    new File(['words'], 'dragged.txt'),
    ...Array.from({ length: 11 }, (_, at) => document(at)),
  ]);
  expect(ask.files.strip.get().notes).toEqual([
    "Couldn't read dragged.txt, so it wasn't added.",
    'You can attach up to 10 files per message.',
  ]);

  // One character over the limit of 4,000, so nothing is sent.
  ask.draft.set('x'.repeat(4_001));
  ask.askQuestion(ask.draft.get());
  show(meeting());
  expect([sent.meeting, sent.act]).toEqual([[], ['askWide', 'askNarrow']]);
  // Both the draft and the ten files outlast the refusal and the fold, so the question can be
  // shortened and asked again.
  expect([ask.draft.get().length, ask.files.strip.get().items.length]).toEqual([4_001, 10]);
  // The note about the length has replaced the two about the files.
  expect(ask.files.strip.get().notes).toEqual([expect.stringContaining('up to 4000 characters')]);

  // Another meeting has its own question and files: its request carries none of the ten.
  show(meeting({ meetingId: 'two' }), true);
  shown().ask.askQuestion('Why?');
  expect(sent.meeting).toMatchObject([{ meetingId: 'two', files: [] }]);
});
