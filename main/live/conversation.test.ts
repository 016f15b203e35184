import { setImmediate as settled } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import type WebSocket from 'ws';
import { startSetting } from '../../standins/services/back-end/client.fixture.ts';
import { network } from '../../standins/services/network.ts';
import type { ScribeLine } from '../../standins/services/speech/scribe.ts';
import { toPcm16 } from '../../standins/speech/pcm.ts';
import { speak } from '../../standins/speech/voice.ts';
import { scratchFolder } from '../base/fixtures/scratch-folder.fixture.ts';
import { eventText } from '../conversation/events/session-event.ts';
import { joinLive, MEETING, OWNER } from './live.fixture.ts';

const RATE = 16_000;
/**
 * In samples: 1600 at 16,000 a second make 100 ms, the step by which play() moves the clock.
 * Change one and the other must follow, or audio and time drift apart.
 */
const FRAME = 1600;

async function call() {
  const { services, clock, clientOf } = await startSetting();
  const api = clientOf(OWNER);
  let socket: WebSocket | undefined;
  let minting: Promise<unknown> | undefined;
  let frames = 0;
  const live = joinLive({
    folder: scratchFolder(),
    clock,
    api: () => api,
    mint(_owner, request) {
      const minted = api.mintScribeSession(request);
      // caughtUp() awaits this copy, which can't reject, so a refused or unreachable mint doesn't
      // break the wait. The caller still gets the original promise with its failure.
      minting = minted.catch(() => undefined);
      return minted;
    },
    connect(url) {
      socket = network.connect(url);
      return socket;
    },
  });
  onTestFinished(live.lines.close);

  /** The clock moves on only when the network has done what it could, however busy the machine is. */
  async function caughtUp(): Promise<void> {
    await minting;
    // One turn of the event loop lets the code that waited for the token go on and open its
    // socket, before the variable is read.
    await settled();
    const open = socket;
    // A socket that is still connecting takes two rounds: the first waits for open or close, the
    // second pings. The pong comes behind whatever the other side sent before it, so those
    // messages have arrived by then. A close ends either wait.
    while (open && open.readyState !== open.CLOSED) {
      const wasOpen = open.readyState === open.OPEN;
      await new Promise<void>((resolve) => {
        const done = () => {
          open.off('open', done).off('pong', done).off('close', done);
          resolve();
        };
        open.on('open', done).on('pong', done).on('close', done);
        if (wasOpen) open.ping();
      });
      if (wasOpen) return;
    }
  }

  async function play(source: 'mic' | 'system', sound: Float32Array): Promise<void> {
    for (let from = 0; from < sound.length; from += FRAME) {
      const frame = new Float32Array(FRAME);
      // The last slice may be shorter than a frame; the rest of the new array stays zero, which is
      // silence.
      frame.set(sound.subarray(from, from + FRAME));
      // Both sources share one frame counter, so their sounds follow one another: frame 0 is timed
      // at 500 s, frame 25 at 502.5 s. The timeline must start at zero all the same.
      live.meetings.pcm(MEETING.meetingId, source, 500 + frames++ / 10, toPcm16(frame));
      clock.pass(100);
      await caughtUp();
    }
  }

  live.meetings.sync(MEETING, 'live');
  await expect.poll(() => live.last.view?.delivery.ready && live.last.page?.sessionId).toBeTruthy();
  return { ...live, api, services, clock, play, caughtUp };
}

const mika = (text: string) => speak(text, { sampleRate: RATE, speaker: 0 });
const jonas = (text: string) => speak(text, { sampleRate: RATE, speaker: 1 });
const silence = (seconds: number) => new Float32Array(seconds * RATE);

/** Who said what, whichever way it was cut into lines. A voice has a new number on each connection. */
function turnsOf(lines: readonly { who: string; text: string }[]): string[][] {
  const turns: string[][] = [];
  for (const { who, text } of lines) {
    // The number goes because a reconnection may change it: 'Speaker 2' and 'Speaker 1' in a row
    // both become 'Speaker' and merge into one turn.
    const name = who.replace(/ \d+$/, '');
    const last = turns.at(-1);
    if (last?.[0] === name) last[1] += ` ${text}`;
    else turns.push([name, text]);
  }
  return turns;
}

test('two voices, a socket cut in mid-sentence and 30 s without network: every word once, here and on the back end', async () => {
  const { meetings, session, api, services, clock, last, play, caughtUp } = await call();
  await play('mic', mika('Good morning. Shall we begin?'));
  await play('mic', silence(2));
  const answer = jonas('Yes, gladly. The launch moves to Tuesday, because the review took longer.');
  // 25 frames are 2.5 s, enough to finish the first sentence and leave the second one open, as the
  // next two expectations confirm.
  const cutAt = 25 * FRAME;
  await play('system', answer.subarray(0, cutAt));
  expect(last.page?.lines.at(-1)?.text).toBe('Yes, gladly.');
  expect(last.page?.partial).toMatch(/^The launch/);

  services.unplug();
  await play('system', answer.subarray(cutAt));
  expect(last.panel?.liveText).toBe('reconnecting');
  await play('mic', silence(2));
  await play('mic', mika('Tuesday works for me. I will tell the team.'));
  await play('mic', silence(20));
  await play('system', jonas('Thank you.'));
  await play('mic', silence(2));
  services.plugIn();
  // The long silence gives simulated time for the reconnection and for the paced replay to catch
  // up before the panel is read.
  await play('mic', silence(50));
  expect(last.panel?.liveText).toBe('on');

  // Speakers that come late and before their times still find their words.
  const releaseCompanions = services.scribe.at(-1)?.holdCompanions();
  await play('mic', mika('One more thing.'));
  await play('mic', silence(2));
  releaseCompanions?.();
  await play('system', jonas('See you then'));
  meetings.sync(null, 'live');
  // Not awaited yet: the test must first let the network answer and move the clock by 500 ms, and
  // takes the result after that.
  const ending = session.finish({
    meetingId: MEETING.meetingId,
    startedAt: 0,
    audio: { durationSeconds: 80 },
  });
  await caughtUp();
  clock.pass(500);
  const end = await ending;
  if (typeof end !== 'object') throw new Error('The meeting has no live session.');
  await end.flush();

  const script = [
    ['You', 'Good morning. Shall we begin?'],
    ['Speaker', 'Yes, gladly. The launch moves to Tuesday, because the review took longer.'],
    ['You', 'Tuesday works for me. I will tell the team.'],
    ['Speaker', 'Thank you.'],
    ['You', 'One more thing.'],
    ['Speaker', 'See you then'],
  ];
  expect(turnsOf(last.page?.lines ?? [])).toEqual(script);
  expect(turnsOf(last.view?.lines ?? [])).toEqual(script);
  expect(end.delivered).toBe(true);
  const { events } = await api.listEvents(end.sessionId ?? '');
  // Here the lines are compared uncut and unmerged, so the back end must hold the same pieces, in
  // the same order, as the view.
  expect(events.map((event) => [event.author, eventText(event.content)])).toEqual(
    last.view?.lines.map(({ who, text }) => [who, text]),
  );
  const handshakes = services.received.filter(({ url }) => url.pathname.endsWith('/realtime'));
  // Two entries also prove that just two handshakes arrived: the first connection and the one
  // after the outage.
  expect(handshakes.map(({ headers }) => headers.get('authorization'))).toEqual([null, null]);
}, 60_000);

// The number is how many connections the service should have seen by the end. Only the broken JSON
// leaves the connection standing, hence 1.
test.each<[string, number, (line: ScribeLine) => void]>([
  ['ends its session', 2, (line) => line.fail('session_time_limit_exceeded')],
  ['closes to restart', 2, (line) => line.close(1012)],
  ['is cut off', 2, (line) => line.cut()],
  ['talks nonsense', 1, (line) => line.say('{"message_type":"committed_transcript","text":[')],
])('a service that %s in mid-sentence costs no word', async (_name, connections, trouble) => {
  const { services, last, play } = await call();
  const sentence = 'Yes, gladly. The launch moves to Tuesday, because the review took longer.';
  const sound = mika(sentence);
  await play('mic', sound.subarray(0, 25 * FRAME));
  services.scribe.forEach(trouble);
  await play('mic', sound.subarray(25 * FRAME));
  await play('mic', silence(3));
  expect(turnsOf(last.page?.lines ?? [])).toEqual([['You', sentence]]);
  expect(turnsOf(last.view?.lines ?? [])).toEqual([['You', sentence]]);
  expect([services.scribe.length, last.view?.delivery.lost]).toEqual([connections, false]);
});
