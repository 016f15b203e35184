/** How a test looks at a meeting: while it is under way, and at what the back end was given of it. */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Services } from '../../standins/services/services.ts';
import { hearAll } from '../../standins/speech/ear.ts';

const RATE = 16_000;
export async function activeMeeting(window: Page) {
  return (await window.evaluate(() => globalThis.window.noriva.core.getStatus())).meeting.active;
}

export async function meetingUnderWay(window: Page): Promise<string> {
  await expect.poll(() => activeMeeting(window)).not.toBeNull();
  return (await activeMeeting(window))?.meetingId ?? '';
}

export function filesOf(services: Services, meetingId: string) {
  return services.accountOf('user_mika').files.filter(({ name }) => name === `${meetingId}.mp4`);
}

/** The recording as the browser decodes it, each word behind the number of who spoke it. */
export async function uploaded(services: Services, meetingId: string, browser: Page) {
  const bytes = () => services.contents.read(filesOf(services, meetingId)[0]?.id ?? '');
  await expect.poll(bytes).toBeDefined();
  const decoded = await browser.evaluate(
    async ([mp4, sampleRate]) => {
      const { buffer } = Uint8Array.from(atob(mp4), (byte) => byte.charCodeAt(0));
      const sound = await new OfflineAudioContext(1, 1, sampleRate).decodeAudioData(buffer);
      return sound.getChannelData(0);
    },
    [bytes()?.toString('base64') ?? '', RATE] as const,
  );
  return {
    seconds: decoded.length / RATE,
    toldSeconds: Number(filesOf(services, meetingId)[0]?.metadata.durationMillis) / 1_000,
    words: hearAll(decoded, RATE).map(({ speaker, text }) => `${speaker} ${text}`),
  };
}
