/*
 * Turns a told chat into a session and its events. addChat lays the exchanges out in time, and
 * eventsOf makes of each one a question, a call and a result for every tool step, and a reply. The
 * times are computed from the start of the chat, and the last event decides when the session
 * ended. The events are then filed under the id that addSession gives.
 */
import type { StoredRecord } from '../../../main/base/values/stored-values.ts';
import { NORIVA_AUTHOR, type SessionEvent } from '../../../main/conversation/events/session-event.ts';
import { words } from '../back-end/sessions/events.ts';
import type { SessionState } from '../back-end/sessions/sessions.ts';
import { isoTime } from './diary.ts';
import { addSession, eventAt, type Library, type SessionStory } from './library.ts';
import { namedId } from './named-id.ts';

const SECOND = 1000;

export interface ChatStory extends SessionStory {
  /**
   * Told in order of time, because the last one is taken as the end of the chat.
   */
  exchanges: Exchange[];
  state?: SessionState;
}

/** What the user wrote, and what the product AI did and answered. */
export interface Exchange {
  /** Minutes after the chat began. */
  after?: number;
  you: string;
  /** Whatever else the user's message carries. */
  sent?: StoredRecord;
  steps?: ToolStep[];
  reply: string;
  /** What the reply brings along: places, receipts, cards. */
  facts?: StoredRecord;
}

export interface ToolStep {
  tool: string;
  args: StoredRecord;
  result: StoredRecord;
}

export function addChat(library: Library, story: ChatStory): void {
  const { name, startedAt, exchanges, state } = story;
  const events = exchanges.flatMap((exchange, place) =>
    eventsOf(exchange, {
      run: `${name} run ${place}`,
      at: startedAt + (exchange.after ?? 0) * 60 * SECOND,
    }),
  );
  // The time of the last reply. A chat without exchanges has no events and ends the moment it
  // starts.
  const endedAt = Date.parse(events.at(-1)?.timestamp ?? isoTime(startedAt));
  const { id } = addSession(library, story, endedAt, {
    sessionType: 'chat',
    description: 'Noriva AI',
    replyAt: isoTime(endedAt),
    state,
  });
  library.records.events[id] = events;
}

interface Run {
  /**
   * The seed of the task id and of the names of all events in the exchange, so it must differ
   * between exchanges.
   */
  run: string;
  at: number;
}

function eventsOf({ you, sent, steps = [], reply, facts }: Exchange, { run, at }: Run) {
  const task = namedId(run);
  // customMetadata is spread again in the question and the reply, since a new object there
  // replaces this one whole and would lose the task id.
  const common = { invocationId: task, customMetadata: { queueTaskId: task } };
  const stepEvents = steps.flatMap(({ tool, args, result }, place): SessionEvent[] => {
    // The call and its result carry the same id, which pairs them.
    const id = `${run} call ${place}`;
    // A step takes three seconds, with its result two seconds after the call. Two steps are called
    // at 2 and 5 seconds and answered at 4 and 7; the reply comes at 6 + 2 * 3 = 12, behind them
    // all.
    const calledAt = at + (2 + place * 3) * SECOND;
    const call = { functionCall: { id, name: tool, args } };
    const response = { functionResponse: { id, name: tool, response: result } };
    return [
      eventAt(id, calledAt, { ...common, author: NORIVA_AUTHOR, content: { role: 'model', parts: [call] } }),
      eventAt(`${id} result`, calledAt + 2 * SECOND, {
        ...common,
        author: NORIVA_AUTHOR,
        content: { role: 'user', parts: [response] },
      }),
    ];
  });
  return [
    eventAt(`${run} question`, at, {
      ...common,
      author: 'user',
      content: words(you),
      customMetadata: { ...common.customMetadata, ...sent },
    }),
    ...stepEvents,
    eventAt(`${run} reply`, at + (6 + steps.length * 3) * SECOND, {
      ...common,
      author: NORIVA_AUTHOR,
      content: words(reply, 'model'),
      customMetadata: { ...common.customMetadata, ...facts },
    }),
  ];
}
