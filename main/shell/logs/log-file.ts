/**
 * What the application prints, kept for a person who needs to find out what happened: every line that goes to
 * the terminal is also appended to a file, with three older files beside it. Logging never fails to its caller.
 */
import { appendFileSync, mkdirSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import { format } from 'node:util';
import { moveFileSync } from '../../base/replace-file.ts';
import type { Now } from '../../base/schedule.ts';

const LOG_FILE_BYTES = 5 * 1024 * 1024;
const LOG_FILES_KEPT = 3;

const LEVELS = ['log', 'info', 'warn', 'error'] as const;
export type LogTarget = Pick<Console, (typeof LEVELS)[number]>;

export interface LogFileOptions {
  limit?: number;
  kept?: number;
  now?: Now;
}

export function keepLogFile(path: string, target: LogTarget, options: LogFileOptions = {}): void {
  const { limit = LOG_FILE_BYTES, kept = LOG_FILES_KEPT, now = Date.now } = options;
  let size: number | undefined;

  function append(line: string): void {
    size ??= openLog(path);
    const length = Buffer.byteLength(line);
    if (size > 0 && size + length > limit) {
      rotate(path, kept);
      size = 0;
    }
    appendFileSync(path, line);
    size += length;
  }

  for (const level of LEVELS) {
    const print = target[level].bind(target);
    target[level] = (...words: unknown[]) => {
      print(...words);
      try {
        append(`${new Date(now()).toISOString()} ${level} ${format(...words)}\n`);
      } catch {
        size = undefined;
      }
    };
  }
}

function openLog(path: string): number {
  mkdirSync(dirname(path), { recursive: true });
  return statSync(path, { throwIfNoEntry: false })?.size ?? 0;
}

function rotate(path: string, kept: number): void {
  const generation = (age: number) => (age === 0 ? path : `${path}.${age}`);
  for (let age = kept - 1; age >= 0; age--) {
    try {
      moveFileSync(generation(age), generation(age + 1));
    } catch {
      // One that isn't there leaves a gap, and one that is held goes on growing: the next rotation sees to both.
    }
  }
}
