import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as settled } from 'node:timers/promises';
import { serialize } from 'node:v8';
import { createHandClock } from '../main/base/fixtures/hand-clock.fixture.ts';
import { leavingOutSameLines } from '../main/bridge/live-meeting-crossing.ts';
import { joinLive, MEETING } from '../main/live/live.fixture.ts';
import { onTheWire, scriptedSocket, sessionWith } from '../main/live/scribe/socket.fixture.ts';
import type { Benchmark } from './benchmark.ts';

const LINE = 'a:Here is a line of about the usual length, as people say them in meetings';
const WORDS = 'and this is what somebody is in the middle of saying right now'.split(' ');
const FRAME = new Uint8Array(new Int16Array(1600).fill(8000).buffer);
const ROUNDS = 300;

interface Costs {
  partial: number;
  commit: number;
}

/** Milliseconds from the service's message to the panel, a window, the live session and the encrypted lines. */
async function costsAt(lineCount: number): Promise<Costs> {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-bench-'));
  const clock = createHandClock();
  const socket = scriptedSocket('');
  let said = 0;
  const crossing = leavingOutSameLines();
  const live = joinLive({
    folder,
    clock,
    mint: async () => sessionWith(),
    connect: () => socket,
    // What the platform does with a message to a page. While the meeting grows, no window is open.
    meetings: { emit: (meeting) => said >= lineCount && serialize(crossing(meeting)) },
    api: () => ({
      createLiveSession: async () => ({ id: 'session' }),
      writeLiveSession: async () => undefined,
      deleteSessions: async () => [],
      putYourNotes: async () => undefined,
    }),
  });
  live.meetings.sync(MEETING, 'live');
  await settled();
  socket.start();

  const commit = () => socket.commit(LINE.replace('a:', said % 2 ? 'b:' : 'a:'), said++ * 8);
  while (said < lineCount) {
    live.meetings.pcm(MEETING.meetingId, said % 2 ? 'system' : 'mic', said / 10, FRAME);
    commit();
    if (said % 20 === 0) await settled();
  }
  const partials = WORDS.map((_, count) => onTheWire(WORDS.slice(0, count + 1).join(' '), said * 8));
  let round = 0;
  const partial = median(ROUNDS, () => socket.say('partial_transcript', partials[round++ % partials.length]));
  const costs = { partial, commit: median(21, commit) };

  const kept = live.lines.newest(MEETING.meetingId, 0).total;
  live.lines.close();
  rmSync(folder, { recursive: true });
  if (kept !== said) throw new Error(`${kept} of ${said} lines were kept.`);
  return costs;
}

function median(rounds: number, work: () => unknown): number {
  const times = Array.from({ length: rounds }, () => {
    const begun = performance.now();
    work();
    return performance.now() - begun;
  });
  return times.sort((one, other) => one - other)[rounds >> 1] ?? Number.NaN;
}

let measured: Promise<{ long: Costs; short: Costs }> | undefined;

function of(figure: (costs: { long: Costs; short: Costs }) => number): () => Promise<number> {
  return async () => {
    // The long one first: the short one would else be measured while the code is still cold.
    measured ??= costsAt(5000).then(async (long) => ({ long, short: await costsAt(50) }));
    return figure(await measured);
  };
}

export const benchmarks: Benchmark[] = [
  {
    name: 'a partial at line 5,000 against one at line 50',
    limit: 3,
    run: of(({ long, short }) => long.partial / short.partial),
  },
  { name: 'milliseconds for that partial', limit: 5, run: of(({ long }) => long.partial) },
  {
    name: 'milliseconds for line 5,001',
    limit: 10,
    run: of(({ long }) => long.commit),
  },
];
