import { expect, test } from 'vitest';
import { turnMetadata } from '../../conversation/events/session-event.ts';
import { cutOff, found, refusal } from '../../library/library.fixture.ts';
import { type AgentWork, pasted, startAgentWork } from '../agent-work.fixture.ts';

const MESSAGES = /\/messages$/;
const REVIEWS = /\/review$/;

/** The newest task of the conversation, once the library knows it. */
async function lastTask({ account, chat, keptSends }: AgentWork): Promise<string> {
  await expect.poll(keptSends).toEqual([]);
  return found(turnMetadata(found(account.events[chat]?.at(-1)))).taskId;
}

test('a kept message whose folder is gone goes again only when the user shares one', async () => {
  const { sends, chat, line, meddle, shareFolder, wordsIn, keptSends } = await startAgentWork();
  meddle(MESSAGES, () => refusal(404, 'workspace_not_found'));
  await sends.send(chat, 'one', { clientMessageId: 'm' });
  await expect.poll(keptSends).toMatchObject([{ failure: 'refused' }]);
  line.meddler = undefined;

  shareFolder.mockResolvedValueOnce(false);
  await sends.retry(chat, 'm');
  expect(await keptSends()).toMatchObject([{ failure: 'refused' }]);
  await sends.retry(chat, 'm');
  expect(wordsIn(chat).at(-1)).toBe('one');
});

test('a message that the back end has is sent anew once for two presses, with what it carried', async () => {
  const work = await startAgentWork();
  const { sends, chat, account, bodiesTo } = work;
  const { id, title } = found(account.todos[0]);
  await sends.send(chat, 'one', { files: [pasted('a.txt')], todo: { id, title }, accepted: true });
  const task = await lastTask(work);
  await Promise.all([sends.retry(chat, task), sends.retry(chat, task)]);
  await lastTask(work);

  const [first, second, ...more] = bodiesTo(MESSAGES);
  expect(more).toEqual([]);
  expect(first).toMatchObject({ todo: { id }, attachmentIds: [account.attachments[0]?.id] });
  expect(second).toEqual({
    ...first,
    clientMessageId: expect.not.stringMatching(`${first?.clientMessageId}`),
  });
  expect(account.attachments).toHaveLength(1);
  await expect(sends.retry(chat, 'no such task')).rejects.toThrow(
    "Couldn't find that message to send again.",
  );
});

test('a review is asked for again with its target', async () => {
  const work = await startAgentWork();
  const target = { type: 'baseBranch', branch: 'main' } as const;
  await work.sends.review(work.chat, target);
  await work.sends.retry(work.chat, await lastTask(work));
  expect(work.bodiesTo(REVIEWS).map((body) => body.target)).toEqual([target, target]);
});

test('a review whose answer was lost is not done twice when it is asked for again', async () => {
  const { sends, chat, line, meddle, wordsIn, keptSends } = await startAgentWork();
  const target = { type: 'commit', sha: 'abc', title: 'Tides' } as const;
  meddle(/./, (_, pass) => pass().then(cutOff));
  await expect(sends.review(chat, target)).rejects.toThrow("Couldn't reach Noriva.");
  line.meddler = undefined;
  await sends.review(chat, target);
  await expect.poll(keptSends).toEqual([]);
  expect(wordsIn(chat).filter((words) => words === 'Review')).toHaveLength(1);
});

test.for([
  [() => refusal(403), "Couldn't start the review. Try again.", []],
  [() => refusal(400, 'review_unsupported'), "This agent can't review that.", []],
  [cutOff, "Couldn't reach Noriva.", ['unconfirmed']],
] as const)(
  'a review that fails stays only where it may have arrived (%#)',
  async ([answer, words, left]) => {
    const { sends, chat, meddle, keptSends } = await startAgentWork();
    meddle(REVIEWS, answer);
    await expect(sends.review(chat, { type: 'uncommittedChanges' })).rejects.toThrow(words);
    expect((await keptSends()).map(({ failure }) => failure)).toEqual(left);
  },
);
