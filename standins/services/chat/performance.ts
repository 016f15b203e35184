/**
 * Plays the answer to one task, a beat at a time: the message goes into the log, then come the steps and the words.
 * Everything that streams is also stored, except the pieces of a text, as on the back end.
 */
import { randomUUID } from 'node:crypto';
import { present, recordOf, type StoredRecord, textOf } from '../../../main/base/values/stored-values.ts';
import { eventText, isUserAuthor, NORIVA_AUTHOR } from '../../../main/conversation/events/session-event.ts';
import { replyExcerpt } from '../../../main/conversation/message/message-reference.ts';
import type { Asked } from '../back-end/call.ts';
import { changeTask, type StoredChatTask } from '../back-end/chats/chat-queue.ts';
import { answerInSource, crossingOf, showInSource } from '../back-end/sessions/between-threads.ts';
import { addEvent, eventsOf, type NewEvent, words } from '../back-end/sessions/events.ts';
import { changeSession, changeState, nameByWords, sessionOf } from '../back-end/sessions/sessions.ts';
import { type Answer, answerTo } from './scenes.ts';

/**
 * A text of seven words goes out in three chunks, of three, three and one, and each takes a beat.
 */
const WORDS_PER_CHUNK = 3;
/** What the application calls a new chat. */
const UNNAMED = /^Noriva AI Chat \d/;

export interface Audience {
  /** The account as it is at this beat. */
  asked: () => Asked;
  /**
   * Gets the chunks of a text, marked `partial` and stored nowhere, as well as the events that
   * `tell` has stored.
   */
  stream: (event: StoredRecord) => void;
  /** Tells the sender why its attempt was not taken. */
  refuse: (code: string) => void;
}

/**
 * The beat that answers false has still done work: the last stretch of the script runs in it.
 * `breakOff` writes the ending itself and doesn't close the script, so no beat may follow it.
 */
export interface Performance {
  /** Answers whether there is more to come. */
  beat: () => boolean;
  /** The user stopped it: what was said so far stays in the chat. */
  breakOff: () => void;
}

/**
 * Prepares the ids and the start time at once, but changes nothing in the account before the first
 * beat, because a generator runs only when it is asked for its next value.
 */
export function perform(task: StoredChatTask, { asked, stream, refuse }: Audience): Performance {
  const { id: taskId, sessionId } = task;
  const isCompanion = recordOf(sessionOf(asked(), sessionId).state.agent).provider === 'tovra';
  const author = isCompanion ? 'tovra' : NORIVA_AUTHOR;
  // Goes into each event of this reply. An event with its own `customMetadata` replaces the whole
  // object, which is why the final reply spreads these fields in again.
  const own = { author, invocationId: taskId, customMetadata: { queueTaskId: taskId } };
  // One id for the chunks of the reply and for its stored form, whether it is completed, failed or
  // interrupted, so that they can be matched.
  const replyId = randomUUID();
  const startedAt = asked().stamp();
  const { message, sourceSessionId, sourceMessageId, sourceThread } = task.payload;
  const crossing = crossingOf(sourceSessionId, sourceMessageId, sessionId);
  // What has been streamed of the current text. `fail` and `breakOff` store it as the reply. It is
  // emptied once a piece before a step is stored, or those words would turn up a second time.
  let said = '';

  function* beats(): Generator<void> {
    // From here on `takeMessage` finds this task running and can attach new messages to it.
    changeTask(asked(), task, { status: 'running' });
    markTurn({ status: 'running' });
    // A task with a `control` answers a card, so no message of the user goes into the log.
    if (!task.payload.control) storeMessage(asked(), task, taskId);
    if (crossing) showInSource(asked(), crossing, textOf(message) ?? '', recordOf(sourceThread));
    yield;
    // The scene does its work here in one go, on the second beat: a to-do or a file exists before
    // the first step is streamed.
    const answer = answerTo({ asked: asked(), task, isCompanion });
    const steered: string[] = [];
    // The call and its response share this id. A step that settles an earlier call brings the id
    // of that call along.
    for (const { id = randomUUID(), before, tool: name, args, result, beats = 1 } of answer.steps ?? []) {
      if (before) {
        const pieceId = randomUUID();
        yield* say(pieceId, before);
        tell({ id: pieceId, content: words(before, 'model') });
        said = '';
      }
      if (args) tell({ content: { role: 'model', parts: [{ functionCall: { id, name, args } }] } });
      // The time between call and response. A step of 60 beats waits 60 times here and once more
      // after its result.
      for (let beat = 0; beat < beats; beat += 1) yield;
      if (result)
        tell({ content: { role: 'user', parts: [{ functionResponse: { id, name, response: result } }] } });
      // Messages are taken in only after a step. A reply without steps takes none, and `end` gives
      // them back.
      steered.push(...takeSteers());
      yield;
    }
    const reply = [
      answer.reply,
      ...steered.map((text) => `You added “${text}”, and I kept it in mind.`),
    ].join('\n\n');
    yield* say(replyId, reply);
    // The failure comes after all words of the reply, so `said` holds the whole text by now.
    if (answer.failure) return fail(answer.failure);
    tell({
      id: replyId,
      content: words(reply, 'model'),
      customMetadata: { ...own.customMetadata, ...answer.facts },
    });
    if (crossing) answerInSource(asked(), crossing, reply);
    end('completed', {
      status: 'completed',
      needsYou: answer.facts?.requestedAuthorizations ? true : undefined,
    });
  }

  // An empty text matches nothing and takes no beat. Spaces and line breaks stay with their
  // chunks, so the chunks together give the text again.
  function* say(id: string, text: string): Generator<void> {
    for (const chunk of text.match(new RegExp(`\\s*(?:\\S+\\s*){1,${WORDS_PER_CHUNK}}`, 'g')) ?? []) {
      // Added before the pause, so a stop between two beats keeps exactly what was streamed.
      said += chunk;
      stream({ ...own, id, partial: true, content: words(chunk, 'model') });
      yield;
    }
  }

  function tell(event: Partial<NewEvent>): void {
    stream(addEvent(asked(), sessionId, { ...own, ...event }));
  }

  /** Between two steps, the reply takes in what the user has written meanwhile. */
  function takeSteers(): string[] {
    // Each message is logged under this run and its task completed without a reply of its own.
    // `steer` is cleared on the task, while `news` carries its last state.
    return waitingSteers().map((waiting) => {
      storeMessage(asked(), waiting, taskId);
      const news = { steer: { ...waiting.steer, state: 'taken', rev: 2 }, takenAt: asked().stamp() };
      changeTask(asked(), waiting, { status: 'completed', steeredInto: taskId, steer: undefined, news });
      return textOf(waiting.payload.message) ?? '';
    });
  }

  function waitingSteers(): StoredChatTask[] {
    return asked().account.chatTasks.filter(
      ({ status, steer }) => status === 'queued' && steer?.into === taskId,
    );
  }

  // Stores what was said but doesn't stream the event. Without a reason, as for `model_error`, the
  // turn can be retried. With one, as for `limit_exceeded`, it can't, and the sender is told too.
  function fail({ code, reason }: NonNullable<Answer['failure']>): void {
    const errorMessage = reason && JSON.stringify({ error: code, ...reason });
    addEvent(asked(), sessionId, {
      ...own,
      id: replyId,
      content: words(said, 'model'),
      errorCode: code,
      errorMessage,
    });
    end('failed', { status: 'failed', error: { retryable: !reason } }, { errorCode: code, errorMessage });
    if (reason) refuse(code);
  }

  function end(status: string, turn: StoredRecord, news?: StoredRecord): void {
    // What wasn't taken in stays queued, now as an ordinary task without `steer`.
    for (const waiting of waitingSteers()) {
      const returned = { steer: { ...waiting.steer, state: 'returned', rev: 2 } };
      changeTask(asked(), waiting, { steer: undefined, steerRev: 2, news: returned });
    }
    // One stamp for both, so the turn and the session agree on when the reply ended.
    const finishedAt = asked().stamp();
    markTurn({ ...turn, finishedAt });
    changeSession(asked(), sessionId, { replyAt: finishedAt });
    changeTask(asked(), task, { status, news });
  }

  // The turn is written whole each time, with the same task and start. A companion's chat gets
  // none.
  function markTurn(turn: StoredRecord): void {
    if (!isCompanion) changeState(asked(), sessionId, { turn: { taskId, startedAt, ...turn } });
  }

  const script = beats();
  return {
    beat: () => !script.next().done,
    breakOff() {
      addEvent(asked(), sessionId, { ...own, id: replyId, content: words(said, 'model'), interrupted: true });
      end('aborted', { status: 'stopped' });
    },
  };
}

/**
 * `run` is the task whose reply takes the message in. If it is the message's own task, this is a
 * normal turn; otherwise the event records which task it was steered into.
 */
function storeMessage(
  asked: Asked,
  { id, sessionId, source, payload, enqueuedAt }: StoredChatTask,
  run: string,
): void {
  const message = textOf(payload.message) ?? '';
  if (UNNAMED.test(sessionOf(asked, sessionId).title)) nameByWords(asked, sessionId, message);
  // The quote is taken from the stored event, not from what was sent. If the chat has no such
  // event, the message is stored without one.
  const quoted = eventsOf(asked, sessionId).find((event) => event.id === recordOf(payload.replyTo).messageId);
  addEvent(asked, sessionId, {
    id,
    author: 'user',
    invocationId: run,
    content: words(message),
    customMetadata: present({
      queueTaskId: id,
      source,
      composition: recordOf(payload.sourceThread).composition,
      steer: run === id ? undefined : { intoTaskId: run, sentAt: enqueuedAt },
      replyTo: quoted && {
        messageId: quoted.id,
        author: isUserAuthor(quoted.author) ? 'user' : 'noriva',
        excerpt: replyExcerpt(eventText(quoted.content)),
      },
    }),
  });
}
