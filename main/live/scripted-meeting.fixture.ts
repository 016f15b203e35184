/** A meeting whose speech service is the test itself, and whose back end never answers. */
import { setImmediate as settled } from 'node:timers/promises';
import { onTestFinished } from 'vitest';
import { createHandClock } from '../base/fixtures/hand-clock.fixture.ts';
import { scratchFolder } from '../base/fixtures/scratch-folder.fixture.ts';
import { joinLive, type LiveSetting, MEETING } from './live.fixture.ts';
import type { LiveMode } from './meeting/live-meetings.ts';
import { type ScriptedSocket, scriptedSocket, sessionWith } from './scribe/socket.fixture.ts';

export const LOUD = Buffer.from(new Int16Array(1600).fill(8000).buffer);
/**
 * As long as LOUD: 1600 samples of two bytes. hear sends one such frame for each 100 ms, which
 * makes 16,000 samples a second.
 */
export const QUIET = Buffer.alloc(3200);

export async function scriptedMeeting(setting: Partial<LiveSetting> & { mode?: LiveMode } = {}) {
  const clock = createHandClock();
  const sockets: ScriptedSocket[] = [];
  // Neither resolves nor rejects, so code that waits for the back end reaches neither its success
  // nor its failure path.
  const never = () => new Promise<never>(() => undefined);
  const folder = setting.folder ?? scratchFolder();
  // The caller's setting is spread last and can replace each of these. A test with its own connect
  // leaves sockets empty, and socket() then throws.
  const live = joinLive({
    folder,
    clock,
    api: () => ({
      createLiveSession: never,
      writeLiveSession: never,
      deleteSessions: never,
      putYourNotes: never,
    }),
    mint: async () => sessionWith(),
    connect(url) {
      const socket = scriptedSocket(url);
      sockets.push(socket);
      return socket;
    },
    ...setting,
  });
  onTestFinished(live.lines.close);
  live.meetings.sync(MEETING, setting.mode ?? 'live');
  // A real turn of the event loop, which the hand clock doesn't move. It lets promises such as the
  // one from mint go on before the start is read.
  await settled();
  const begun = clock.elapsed();

  function socket(): ScriptedSocket {
    // A reconnect adds another socket, so the last is the current one.
    const newest = sockets.at(-1);
    if (!newest) throw new Error('No connection was opened.');
    return newest;
  }

  return {
    ...live,
    folder,
    clock,
    sockets,
    socket,
    /** So many seconds of sound, in real time, while the service shows that it is there. */
    hear(seconds: number, pcm = LOUD, source: 'mic' | 'system' = 'mic') {
      // The loop never yields, so promise callbacks run only after the last frame. Each frame is
      // stamped with its start, before the clock moves: 0, 0.1, 0.2 and so on.
      for (let frame = 0; frame < seconds * 10; frame++) {
        live.meetings.pcm(MEETING.meetingId, source, (clock.elapsed() - begun) / 1000, pcm);
        sockets.at(-1)?.say('heartbeat');
        clock.pass(100);
      }
    },
    async pass(milliseconds = 0) {
      // The first wait lets pending work set its timers, so that the clock can fire them. The
      // second lets what they started go on.
      await settled();
      clock.pass(milliseconds);
      await settled();
    },
    said: () => live.meetings.current()?.lines.map(({ who, text }) => `${who}: ${text}`),
  };
}
