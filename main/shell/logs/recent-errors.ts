/** The last warnings and errors, scrubbed, for the report that a person may send of a problem. */
import type { Event, WebContents } from 'electron';
import type { Now } from '../../base/schedule.ts';
import type { LogTarget } from './log-file.ts';
import { scrubText } from './scrub.ts';

const RECENT_ERRORS_MAX = 50;
const RECENT_LINE_MAX = 200;

type Trouble = 'warn' | 'error';

export interface RecentErrors {
  record: (level: Trouble, words: unknown[]) => void;
  text: () => string;
}

export function createRecentErrors(now: Now = Date.now): RecentErrors {
  const lines: string[] = [];
  return {
    record(level, words) {
      const message = scrubText(words.flatMap(textOf).join(' '), RECENT_LINE_MAX);
      if (!message) return;
      lines.push(`${new Date(now()).toISOString()} ${level} ${message}`);
      if (lines.length > RECENT_ERRORS_MAX) lines.shift();
    },
    text: () => lines.join('\n'),
  };
}

/** Records are left out: what they hold was not written to be read by others. */
function textOf(word: unknown): string[] {
  if (word instanceof Error) return [word.message];
  return typeof word === 'string' ? [word] : [];
}

export function keepRecentErrors(recent: RecentErrors, target: LogTarget): void {
  for (const level of ['warn', 'error'] as const) {
    const print = target[level].bind(target);
    target[level] = (...words: unknown[]) => {
      recent.record(level, words);
      print(...words);
    };
  }
}

/** The listener for each page the platform makes: what the application's own pages report counts too. */
export function keepPageErrors(recent: RecentErrors, isOwnPage: (address: string) => boolean) {
  return (_event: Event, page: Pick<WebContents, 'on'>) => {
    page.on('console-message', ({ level, message, frame }) => {
      if (level !== 'warning' && level !== 'error') return;
      if (frame && isOwnPage(frame.url)) recent.record(level === 'warning' ? 'warn' : 'error', [message]);
    });
  };
}
