/*
 * Follows an answer from its sending until its task completes, is stopped or is refused. A fake
 * bridge reports each answer as kept, and the tests then announce the task's end themselves, which
 * the pending-ask store hears as a turn update. They check whether the question still waits, where
 * refused words end up and when the core is told to let them go.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { ChatTurnUpdate } from '../../../main/chat/chat-turn.ts';
import type { AskPrompt } from '../../../main/conversation/cards/ask-cards.ts';
import { forgetDrafts, readDraft, writeDraft } from '../../composer/draft/draft-store.ts';
import { fakeBridge } from '../../kit/page.fixture.ts';
import { createPendingAskStore } from './pending-asks.ts';
import { putBack, sendAnswer } from './send-answer.ts';

const ask: AskPrompt = { eventId: 'event', functionCallId: 'call', status: 'pending', prompt: 'How many?' };

// Drafts outlive a test and share one key, while each test makes its own store.
afterEach(forgetDrafts);

/** The question is answered with "Four", which the core keeps to send when it can. */
async function keptAnswer() {
  // Each answer gets the same task id, so `ends` also speaks for a second one.
  const { api, tell, callsOf } = fakeBridge({ 'chat.answerAsk': () => ({ taskId: 'answer', kept: true }) });
  const store = createPendingAskStore();
  const setNote = vi.fn();
  const pending = () => store.snapshot.get().get('chat');
  const answer = (words: string) =>
    sendAnswer(
      { api, store, chatId: 'chat', draftKey: 'draft', failuresIn: 'bar', setNote },
      pending() ?? { ask },
      words,
    );
  store.showAsk('chat', ask);
  await answer('Four');
  const ends = (end: Pick<ChatTurnUpdate, 'status' | 'refused'>) =>
    tell('chatTurn', { taskId: 'answer', sessionId: 'chat', text: '', ...end });
  return { store, setNote, pending, answer, ends, letGo: () => callsOf('chat.remove') };
}

test('a question takes one answer at a time, and once answered never waits again', async () => {
  const { store, pending, answer, ends } = await keptAnswer();
  // A failure that isn't marked as refused leaves the answer under way, so the next one is turned
  // down.
  ends({ status: 'failed' });
  await expect(answer('Five')).rejects.toThrow('Sending your answer…');
  ends({ status: 'completed' });
  // The row still says pending, but the store remembers the question's id as answered.
  store.showAsk('chat', ask);
  expect(pending()).toBeUndefined();
});

test('an answer whose task was stopped lets the question wait again', async () => {
  const { pending, answer, ends } = await keptAnswer();
  // Stopping takes away only the sending mark; the question itself never left the store.
  ends({ status: 'aborted' });
  expect(pending()).toEqual({ ask });
  await answer('Five');
  expect(pending()?.sending?.words).toBe('Five');
});

test('refused words come back into an empty draft, and wait nowhere else any more', async () => {
  const { pending, setNote, ends, letGo } = await keptAnswer();
  ends({ status: 'failed', refused: true });
  expect(pending()).toEqual({ ask });
  expect(readDraft('draft').text).toBe('Four');
  expect(setNote).toHaveBeenLastCalledWith('Couldn’t send your answer');
  expect(letGo()).toEqual([['chat', 'answer']]);
});

test('where something else was typed they are only offered, and stay with the core until they are put back', async () => {
  const { store, pending, ends, letGo } = await keptAnswer();
  writeDraft('draft', 'By the window');
  ends({ status: 'failed', refused: true });
  expect(pending()).toEqual({ ask, refused: 'Four' });
  // The array is filled in order: no removal has been asked for when the offer is dropped, and
  // dropping it only hands back the task's id.
  expect([letGo(), store.dropRefused('chat')]).toEqual([[], 'answer']);
  putBack('draft', 'Four');
  expect(readDraft('draft').text).toBe('By the window\nFour');
});

test('a refused answer is let go once another one was given in its place', async () => {
  const { answer, ends, letGo } = await keptAnswer();
  writeDraft('draft', 'Five');
  ends({ status: 'failed', refused: true });
  await answer('Five');
  expect(letGo()).toEqual([['chat', 'answer']]);
});

test('an answer that was refused while nobody watched is offered with its question', async () => {
  const { store, pending, ends } = await keptAnswer();
  ends({ status: 'failed', refused: true });
  // Task `answer` was followed here, so its refusal isn't offered a second time from the row;
  // `earlier` is unknown to this store, so its words are.
  store.showAsk('chat', { ...ask, refused: { taskId: 'answer', words: 'Four' } });
  expect(pending()?.refused).toBeUndefined();
  store.showAsk('loaded anew', { ...ask, refused: { taskId: 'earlier', words: 'Four' } });
  expect(store.snapshot.get().get('loaded anew')?.refused).toBe('Four');
  expect(store.dropRefused('loaded anew')).toBe('earlier');
});

test('a question that this computer holds an answer to waits only where that answer is followed', async () => {
  const { store, pending } = await keptAnswer();
  store.showAsk('chat', { ...ask, held: true });
  expect(pending()?.sending?.words).toBe('Four');
  // No answer is being sent under this chat, so the held question counts as taken and isn't shown.
  store.showAsk('loaded anew', { ...ask, held: true });
  expect(store.snapshot.get().get('loaded anew')).toBeUndefined();
});

test('a question waits for as long as one of the views that show its chat is there', () => {
  const store = createPendingAskStore();
  const waits = () => store.snapshot.get().has('chat');
  const [leavePage, leavePane] = [store.view('chat', ask), store.view('chat', ask)];
  // Only this view's own entry goes; the store falls back to the last one left for the chat.
  leavePane();
  expect(waits()).toBe(true);
  leavePage();
  expect(waits()).toBe(false);
});
