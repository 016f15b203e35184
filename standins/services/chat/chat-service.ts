/**
 * The back end's chat socket. It takes messages to the product AI and streams the scripted answers, tells every
 * connected application of every change of its account, and goes wrong on demand. A handshake is refused like any
 * request: `disturb('GET /im/connect', { status: 503 })`.
 */
import { randomUUID } from 'node:crypto';
import { repeat } from '../../../main/base/repeat.ts';
import { schedule } from '../../../main/base/schedule.ts';
import type { StoredRecord } from '../../../main/base/values/stored-values.ts';
import { withoutWaiting } from '../../../main/base/without-waiting.ts';
import type { BackEnd } from '../back-end/back-end.ts';
import { Refusal } from '../server/router.ts';
import type { WhoAsks } from '../sign-in/people.ts';
import { type AccountChat, type CutPoint, createAccountChat } from './account-chat.ts';

const BEAT_MS = 30;
/** While no answer is played, the account is looked at only every so many beats, and after each request. */
const BEATS_BETWEEN_LOOKS = 10;
const REPEAT_AFTER_MS = 5_000;

const run = withoutWaiting('[services] the chat failed:');

export interface ChatControls {
  /** The frames with a message that arrived, oldest first. */
  received: StoredRecord[];
  connections: (personId: string) => number;
  unacknowledged: (personId: string) => StoredRecord[];
  /** Sends again at once what isn't acknowledged. */
  repeat: (personId: string) => void;
  /** Sends anything at all to the person's applications. */
  push: (personId: string, frame: StoredRecord | string) => void;
  /** The person writes on the phone, or speaks into the ring. Gives the task. */
  say: (personId: string, sessionId: string, message: string, source?: 'ring') => string;
  /** Both for the connections that are there now. */
  close: () => void;
  fallSilent: () => void;
  /** Cuts the connection once, the next time that a message gets to this point. */
  cutNext: (point: CutPoint) => void;
  refuseNext: () => void;
  /** Answers stand still and move only by `beat`, until they are resumed. */
  pause: () => void;
  beat: (times?: number) => void;
  resume: () => void;
}

export function serveChat(backEnd: BackEnd, whoAsks: WhoAsks): { controls: ChatControls; stop: () => void } {
  const chats = new Map<string, AccountChat>();
  const received: StoredRecord[] = [];
  const mishaps = new Set<CutPoint | 'refusal'>();
  let isPaused = false;
  let beats = 0;

  function chatOf(personId: string): AccountChat {
    const chat =
      chats.get(personId) ??
      createAccountChat({
        visit: (work) => backEnd.watch(personId, work),
        cutsAt: (point) => mishaps.delete(point),
        refuses: () => mishaps.delete('refusal'),
        onMessage: (frame) => received.push(frame),
      });
    chats.set(personId, chat);
    return chat;
  }

  function tick(): void {
    beats += 1;
    for (const chat of chats.values()) {
      if (!isPaused && chat.isBusy()) chat.beat();
      else if (beats % BEATS_BETWEEN_LOOKS === 0) chat.tell();
      chat.devices.repeat(REPEAT_AFTER_MS);
    }
  }

  backEnd.router.socket('/im/connect', (request) => {
    const person = whoAsks(request);
    const clientId = new URL(request.url).searchParams.get('clientId');
    if (!person) throw new Refusal(401, 'unauthorized');
    if (!clientId) throw new Refusal(400, 'client_id_required');
    return (socket) => chatOf(person.id).connect(clientId, { socket, isSilent: false });
  });
  backEnd.onChange((personId) => chats.get(personId)?.tell());
  const ticking = repeat(schedule, () => run(tick), BEAT_MS);
  const lines = () => [...chats.values()].flatMap(({ devices }) => devices.lines());

  return {
    stop: ticking.cancel,
    controls: {
      received,
      connections: (personId) => chatOf(personId).devices.lines().length,
      unacknowledged: (personId) => chatOf(personId).devices.unacknowledged(),
      repeat: (personId) => chatOf(personId).devices.repeat(0),
      push: (personId, frame) => chatOf(personId).devices.send(frame),
      say(personId, sessionId, message, source) {
        const taskId = randomUUID();
        chatOf(personId).say({ taskId, sessionId, message, source });
        return taskId;
      },
      close() {
        for (const { socket } of lines()) socket.close(1012);
      },
      fallSilent() {
        for (const line of lines()) line.isSilent = true;
      },
      cutNext: (point) => void mishaps.add(point),
      refuseNext: () => void mishaps.add('refusal'),
      pause() {
        isPaused = true;
      },
      beat(times = 1) {
        for (let beat = 0; beat < times; beat += 1) for (const chat of chats.values()) chat.beat();
      },
      resume() {
        isPaused = false;
      },
    },
  };
}
