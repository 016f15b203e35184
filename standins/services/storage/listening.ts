/** A recording is listened to when it arrives, and what the stand-in ear heard is kept beside its bytes. */
import { hearAll } from '../../speech/ear.ts';
import { fromOpusMp4, RECORDING_RATE } from '../../speech/opus-mp4.ts';
import { fromPcm16 } from '../../speech/pcm.ts';
import type { Contents } from './contents.ts';

export interface HeardTurn {
  speaker: number;
  text: string;
  startMs: number;
  endMs: number;
}

/** So long a silence ends a turn, though the same person goes on. */
const TURN_PAUSE_MS = 1500;

const heardIn = (fileId: string) => `${fileId}.heard`;

export async function listenTo(contents: Contents, fileId: string, bytes: Uint8Array): Promise<void> {
  const sound = await fromOpusMp4(bytes).catch(() => undefined);
  if (!sound) return;
  const turns: HeardTurn[] = [];
  for (const { speaker, text, start, end } of hearAll(fromPcm16(sound), RECORDING_RATE)) {
    const [startMs, endMs] = [Math.round(start * 1000), Math.round(end * 1000)];
    const last = turns.at(-1);
    if (last?.speaker !== speaker || startMs - last.endMs > TURN_PAUSE_MS)
      turns.push({ speaker, text, startMs, endMs });
    else Object.assign(last, { text: `${last.text} ${text}`, endMs });
  }
  contents.write(heardIn(fileId), Buffer.from(JSON.stringify(turns)));
}

/** Nothing for a file that is no recording. */
export function turnsHeardIn(contents: Contents, fileId: string): HeardTurn[] | undefined {
  const heard = contents.read(heardIn(fileId));
  return heard && JSON.parse(heard.toString());
}
