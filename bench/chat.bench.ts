/** A long reply, from each chunk's text on the socket to the update for the pages. */
import { EventEmitter } from 'node:events';
import { serialize } from 'node:v8';
import { openStore } from '../main/account/stores/local-store.ts';
import { deferred } from '../main/base/deferred.ts';
import { uuidv7 } from '../main/base/identifiers.ts';
import { schedule } from '../main/base/schedule.ts';
import type { ChatTurnUpdate } from '../main/chat/chat-turn.ts';
import { createNorivaChat } from '../main/chat/noriva-chat.ts';
import type { Benchmark } from './benchmark.ts';

const CHUNKS = 5_000;
const STEPS = 300;
/**
 * Exactly 40 characters with the two spaces at the end, so 5,000 chunks make the 200 KB in the
 * benchmark's name.
 */
const WORDS = 'Forty letters of a reply that streams.  ';
/** How many chunks count as the beginning, and as the end. */
const STRETCH = 300;
const ROUNDS = 7;

/** Words in pieces, which are closed before each step. */
function framesOf(requestId: string, taskId: string): string[] {
  // The event is JSON within the JSON of the frame, so a reader has to parse twice. Without
  // `partial` the field is undefined, and `JSON.stringify` leaves it out.
  const frame = (id: string, part: object, partial?: true) => {
    const content = { role: 'model', parts: [part] };
    const event = {
      id,
      author: 'model',
      invocationId: taskId,
      partial,
      content,
      customMetadata: { queueTaskId: taskId },
    };
    return JSON.stringify({ type: 'chatStreamChunk', requestId, data: JSON.stringify(event) });
  };
  return Array.from({ length: STEPS }, (_, step) => {
    // 5,000 chunks do not divide evenly among 300 steps. Rounding the running total and taking the
    // difference gives 17, 16, 17 and so on, which add up to exactly 5,000; rounding 16.67 for
    // every step would give 5,100.
    const pieces = Math.round(((step + 1) * CHUNKS) / STEPS) - Math.round((step * CHUNKS) / STEPS);
    // The call and its result carry the same id, which pairs them. With the closed text before
    // them, a step adds three frames to its pieces, so there are 5,900 frames in all.
    const call = { id: `call ${step}`, name: 'memory_search' };
    return [
      ...Array.from({ length: pieces }, () => frame(`words ${step}`, { text: WORDS }, true)),
      frame(`words ${step}`, { text: WORDS.repeat(pieces) }),
      frame(`call ${step}`, { functionCall: { ...call, args: { query: `berth ${step}` } } }),
      frame(`result ${step}`, { functionResponse: { ...call, response: { status: 'ok' } } }),
    ];
  }).flat();
}

/** Milliseconds for a chunk of the first and of the last stretch, with those of steps among them. */
async function streamReply(deliver: (update: ChatTurnUpdate) => unknown) {
  // A socket without a network: what the chat sends is dropped, and frames reach it as emitted
  // events. A `readyState` of 1 means open.
  const socket = Object.assign(new EventEmitter(), { readyState: 1, send() {}, close() {} });
  const outbox = openStore(':memory:', Buffer.alloc(0));
  const sent = deferred<string>();
  const nothing = () => undefined;
  const unused = () => Promise.reject(new Error('A reply asks nothing of the back end.'));
  let last: ChatTurnUpdate | undefined;
  const chat = createNorivaChat({
    ...{
      createChatSession: unused,
      taskKnown: unused,
      stopTask: unused,
      listQueue: unused,
      deleteTask: unused,
    },
    ...{
      onLive: nothing,
      onPendingChange: nothing,
      onRenamed: nothing,
      onResponse: nothing,
      onFailure: nothing,
    },
    ...{
      holdChat: nothing,
      deletion: async () => undefined,
      openTurnChat: nothing,
      clientDeviceId: nothing,
      userLocation: async () => undefined,
    },
    ...{ newId: uuidv7, random: Math.random, now: Date.now, monotonic: Date.now, schedule, onThis: String },
    apiUrl: 'https://api.noriva.example',
    connect() {
      // Opens only after `connect` has returned, so that the caller can first add its listeners to
      // the socket.
      setImmediate(() => socket.emit('open'));
      return socket;
    },
    getSessionToken: async () => 'token',
    clientId: async () => 'client',
    generation: () => 1,
    outbox: async () => outbox,
    timeZone: () => 'UTC',
    deviceLocale: () => 'en-US',
    onSent: ({ requestId }) => sent.resolve(requestId),
    onUpdate(update) {
      last = update;
      deliver(update);
    },
  });

  const { taskId } = await chat.send('chat', 'Tell me everything');
  // The frames have to name the request and the task they answer, and both are known only once the
  // message has been sent.
  const frames = framesOf(await sent.promise, taskId);
  const time = (stretch: string[]) => {
    const begun = performance.now();
    // `emit` runs the listeners before it returns, so what they do synchronously, `deliver`
    // included, falls within the measured time.
    for (const frame of stretch) socket.emit('message', frame);
    return (performance.now() - begun) / stretch.length;
  };
  // The very first also writes to the outbox, which would flatter the ratio.
  time(frames.slice(0, 1));
  // 299 frames, as the first is already spent. The time is divided by the number of frames, so it
  // still compares with the 300 at the end.
  const beginning = time(frames.slice(1, STRETCH));
  time(frames.slice(STRETCH, -STRETCH));
  const end = time(frames.slice(-STRETCH));
  chat.close();
  outbox.close();
  // 200,000 characters of words and two more between the texts of neighbouring steps make 200,598.
  // A chat that dropped frames would look fast, so such a run must not count.
  if (last?.text.length !== CHUNKS * WORDS.length + 2 * (STEPS - 1) || last.steps?.length !== STEPS) {
    throw new Error('The reply did not arrive whole.');
  }
  return { beginning, end };
}

/** The least of several rounds: whatever else the machine does only adds time. */
async function fastest(deliver: (update: ChatTurnUpdate) => unknown, rounds: number) {
  const times = [];
  for (let round = 0; round < rounds; round += 1) times.push(await streamReply(deliver));
  // The two minima may come from different rounds: each is the least disturbed measurement of its
  // own stretch.
  return {
    beginning: Math.min(...times.map(({ beginning }) => beginning)),
    end: Math.min(...times.map(({ end }) => end)),
  };
}

export const benchmarks: Benchmark[] = [
  {
    name: 'a chunk at the end of a reply of 5,000 chunks, 200 KB and 300 steps, against one at its beginning',
    limit: 3,
    // If a chunk's work grew with all the text before it, the end would cost many times the
    // beginning.
    async run() {
      const { beginning, end } = await fastest(() => undefined, ROUNDS);
      return end / beginning;
    },
  },
  {
    name: 'milliseconds for a chunk at its end, with the copy of the whole update that a window is sent',
    limit: 2,
    // `serialize` takes the place of the empty `deliver`, so the copy is made within the measured
    // time at every update.
    run: async () => (await fastest(serialize, ROUNDS)).end,
  },
];
