/**
 * The room around the computer: the person who speaks into the microphone, and the call that they may be in.
 * Whatever listens, a helper program or a page, taps its sound here.
 */
import { EventEmitter, once } from 'node:events';
import type { WebSocket } from 'ws';
import type { Call } from '../../programs/room.ts';
import type { SoundSource, Utterance } from '../../speech/room-sound.ts';
import { drawOnDesktop, html } from '../desktop-page/desktop.ts';
import { takeSockets } from '../pages/page-server.ts';

const ZOOM: Call = { name: 'Zoom', bundleId: 'us.zoom.xos', exe: 'Zoom.exe' };

const CONVERSATION: [SoundSource, string][] = [
  ['call', 'Good morning, Mika. Can we still launch on Friday?'],
  ['microphone', 'Yes, the last test passed yesterday.'],
  ['call', 'Then I will tell the customers today.'],
  ['microphone', 'Thank you. I will send you the release notes.'],
];

/** Tells of each `call` that begins or ends, and of each `tap` that opens. */
const roomChanges = new EventEmitter().setMaxListeners(0);

/** Each tap, with those who wait for it to be through with their sentence. */
const taps: Record<SoundSource, Map<WebSocket, (() => void)[]>> = { microphone: new Map(), call: new Map() };
let call: Call | undefined;
let unsaid = 0;

export const roomControls = {
  /** The person waits until something listens. Answers when all that listens has heard the whole of it. */
  say: (text: string) => utter('microphone', { text, speaker: 0 }),
  /** The same for somebody on the other side of the call: the first or the second of them. */
  sayInCall: (text: string, speaker: 1 | 2 = 1) => utter('call', { text, speaker }),
  beginCall: (begun: Call = ZOOM) => changeCall(begun),
  endCall: () => changeCall(undefined),
};

function changeCall(next: Call | undefined): void {
  call = next;
  roomChanges.emit('call');
}

async function utter(source: SoundSource, utterance: Utterance): Promise<void> {
  unsaid++;
  while (taps[source].size === 0) await once(roomChanges, 'tap');
  await Promise.all(
    [...taps[source]].map(([tap, waiting]) => {
      tap.send(JSON.stringify(utterance));
      return new Promise<void>((heard) => waiting.push(heard));
    }),
  );
  unsaid--;
}

async function converse(): Promise<void> {
  const held = call;
  for (const [source, text] of CONVERSATION) {
    if (call === held) await (source === 'call' ? roomControls.sayInCall(text) : roomControls.say(text));
  }
}

takeSockets('sound', (tap, path) => {
  const source = path === '/call' ? 'call' : 'microphone';
  const waiting: (() => void)[] = [];
  taps[source].set(tap, waiting);
  tap.on('message', () => waiting.shift()?.());
  tap.on('close', () => {
    taps[source].delete(tap);
    for (const heard of waiting) heard();
  });
  roomChanges.emit('tap');
});

takeSockets('call', (follower) => {
  const tell = () => follower.send(JSON.stringify({ call }));
  tell();
  roomChanges.on('call', tell);
  follower.on('close', () => roomChanges.off('call', tell));
});

drawOnDesktop('Microphone', (onPress) => [
  html`<form><label>Something to say <input name="words" value="Let us meet on Friday at ten."></label>
    <button type="button" ${onPress('Say', ({ words = '' }) => void roomControls.say(words))}>Say it</button></form>`,
]);

drawOnDesktop('Room', (onPress) => [
  html`<p>${roomInWords()}</p>`,
  call
    ? html`<button ${onPress('Talk', () => void converse())}>Talk with Jonas</button>
        <button ${onPress('End', roomControls.endCall)}>End the call</button>`
    : html`<button ${onPress('Begin', () => roomControls.beginCall())}>Begin a call</button>`,
]);

function roomInWords(): string {
  if (taps.microphone.size > 0) return unsaid > 0 ? 'Somebody speaks.' : 'The microphone is on.';
  return unsaid > 0 ? 'You will speak as soon as the microphone is on.' : 'The microphone is off.';
}
