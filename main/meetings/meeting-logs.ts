/**
 * Small logs that answer "what happened to my meeting?" long after the application's own log has moved on. They keep
 * one older generation, and a line that can't be written is lost rather than anybody's trouble.
 */
import { appendFile, stat } from 'node:fs/promises';
import { oneAtATime } from '../base/one-at-a-time.ts';
import { moveFile } from '../base/replace-file.ts';
import type { Now } from '../base/schedule.ts';

const HISTORY_LIMIT_BYTES = 256 * 1024;

/** Ends when the line is written or given up; never fails. */
export type MeetingLog = (line: string) => Promise<void>;

export function createMeetingHistory(file: string, now: Now = Date.now): MeetingLog {
  const inTurn = oneAtATime();

  async function append(line: string): Promise<void> {
    const { size } = await stat(file).catch(() => ({ size: 0 }));
    // One that is held goes on growing.
    if (size >= HISTORY_LIMIT_BYTES) await moveFile(file, `${file}.old`).catch(() => undefined);
    await appendFile(file, `${new Date(now()).toISOString()} ${line}\n`);
  }

  return (line) => inTurn(() => append(line)).catch(() => undefined);
}

/** The log of live text. Each line also goes to the application's own. */
export function createLiveLog(
  file: string,
  print: (line: string) => void = (line) => console.info(line),
  now: Now = Date.now,
): (line: string) => void {
  const append = createMeetingHistory(file, now);
  return (line) => {
    print(line);
    void append(line);
  };
}
