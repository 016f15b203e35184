/**
 * The microphones of the computer and the loopback of its speakers, for pages that capture sound. A page gets them
 * where its session allows it, and hears the room through them.
 */
import { EventEmitter } from 'node:events';
import WebSocket from 'ws';
import { toPcm16 } from '../../speech/pcm.ts';
import type { SoundSource, Utterance } from '../../speech/room-sound.ts';
import { speak } from '../../speech/voice.ts';
import { system } from '../computer/system.ts';
import { drawOnDesktop, html } from '../desktop-page/desktop.ts';
import { pageServer, takeSockets } from '../pages/page-server.ts';
import { type FromPage, makeUpDevices, type ToPage } from './made-up-devices.ts';

/** What the application answers when one of its pages asks. */
export interface CaptureRights {
  /**
   * Asked anew for every microphone that a page wants to open, so a permission changed meanwhile
   * counts for the next stream.
   */
  microphone: () => boolean;
  loopback: () => Promise<boolean>;
}

interface OpenStream {
  source: SoundSource;
  microphone?: string;
  /**
   * Missing until the page reports that its stream is connected. Before that no sentence is sent
   * to it.
   */
  tap?: WebSocket;
}

const MICROPHONES = ['Built-in Microphone', 'USB Headset'];

/** By name, which is also the id. The first is the system's default. */
let microphones = MICROPHONES;
/**
 * Every connected page adds a listener, and Node warns from the eleventh on unless the limit is
 * lifted.
 */
const changes = new EventEmitter().setMaxListeners(0);
/**
 * A page's place in this list is part of its address, so entries are only appended and never
 * removed.
 */
const rightsOfPages: CaptureRights[] = [];

export const microphoneControls = {
  /** Those that are not named are unplugged. */
  setMicrophones(names: string[] = MICROPHONES): void {
    // Set before the event goes out: listeners run at once and read the new list.
    microphones = names;
    changes.emit('change');
  },
};

/** For a page, to run before its own code. */
export async function devicesScript(rights: CaptureRights): Promise<string> {
  // `push` answers the new length, so the first page gets 1 - 1 = 0 and connects to `/devices/0`.
  const address = `ws://${await pageServer()}/devices/${rightsOfPages.push(rights) - 1}`;
  // The function's own source text goes into the script and is called there. Frames inside the
  // page are left as they are.
  return `if (top === self && navigator.mediaDevices) (${makeUpDevices})('${address}');`;
}

takeSockets('devices', (page, path) => {
  // The path `/0` leads to entry 0. For a number without an entry this is undefined, and both
  // kinds of capture are then refused.
  const rights = rightsOfPages[Number(path.slice(1))];
  const streams = new Map<number, OpenStream>();
  const tell = (message: ToPage) => page.send(JSON.stringify(message));
  const answer = (id: number, refusal?: string) => tell({ kind: 'answer', id, refusal, microphones });

  // A page that names no device sends no id, and the default parameter picks the first microphone.
  // With all unplugged that is undefined too, which ends in NotFoundError.
  function openMicrophone(id: number, microphone = microphones[0]): string | undefined {
    if (!rights?.microphone() || system.microphone === 'denied') return 'NotAllowedError';
    if (!microphone || !microphones.includes(microphone)) return 'NotFoundError';
    streams.set(id, { source: 'microphone', microphone });
    return undefined;
  }

  async function openLoopback(id: number): Promise<string | undefined> {
    if (!(await rights?.loopback())) return 'NotAllowedError';
    streams.set(id, { source: 'call' });
    return undefined;
  }

  async function listen(id: number): Promise<void> {
    const server = await pageServer();
    // Looked up only after the wait: a stream closed in the meantime is gone from the map, and a
    // tap opened for it would never be closed.
    const stream = streams.get(id);
    if (!stream) return;
    // The source is also the last part of the path by which the room tells its taps apart. An
    // `error` event without a listener would be thrown and end the process.
    stream.tap = new WebSocket(`ws://${server}/sound/${stream.source}`).on('error', () => undefined);
    stream.tap.on('message', (words) => {
      const { text, speaker }: Utterance = JSON.parse(String(words));
      const sound = Buffer.from(toPcm16(speak(text, { sampleRate: 48_000, speaker })));
      tell({ kind: 'sentence', id, sound: sound.toString('base64') });
    });
  }

  function close(id: number): void {
    streams.get(id)?.tap?.close();
    streams.delete(id);
  }

  function followChange(): void {
    // With the headset unplugged, only streams opened from it end. Loopback streams have no
    // microphone name and go on. Entries stay here until the page has stopped the track and
    // answers `closed`.
    for (const [id, { microphone }] of streams) {
      if (microphone && !microphones.includes(microphone)) tell({ kind: 'ended', id });
    }
    tell({ kind: 'changed' });
  }

  changes.on('change', followChange);
  page.on('close', () => {
    changes.off('change', followChange);
    for (const id of streams.keys()) close(id);
  });
  // Answers carry the question's id, since a loopback question may wait while later messages are
  // handled. `said` is passed on to the tap, where it releases whoever waits for that sentence to
  // be heard.
  page.on('message', async (text) => {
    const message: FromPage = JSON.parse(String(text));
    const { id } = message;
    if (message.kind === 'list') answer(id);
    else if (message.kind === 'microphone') answer(id, openMicrophone(id, message.deviceId));
    else if (message.kind === 'display') answer(id, await openLoopback(id));
    else if (message.kind === 'listening') await listen(id);
    else if (message.kind === 'said') streams.get(id)?.tap?.send('said');
    else close(id);
  });
});

drawOnDesktop('Plugged in', (onPress) =>
  rightsOfPages.length === 0
    ? []
    : MICROPHONES.map((name) => {
        const isIn = microphones.includes(name);
        // Only the pressed name changes sides. With both plugged in, pressing USB Headset leaves
        // Built-in Microphone; pressing again gives both, in the order of MICROPHONES, so the
        // default stays first.
        const after = MICROPHONES.filter((each) => (each === name ? !isIn : microphones.includes(each)));
        const press = onPress(name, () => microphoneControls.setMicrophones(after));
        return html`<button aria-pressed="${String(isIn)}" ${press}>${name}</button>`;
      }),
);
