/*
 * Turns three kinds of DevTools events into one form of console message and hands each to `hear`.
 * Calls of the console, uncaught exceptions and Chromium's own log entries all go through `pass`,
 * which settles the level and the source.
 */
import type { DevTools } from '../browser/devtools.ts';

type Level = Electron.WebContentsConsoleMessageEventParams['level'];

export interface ConsoleMessage {
  level: Level;
  message: string;
  lineNumber: number;
  sourceId: string;
}

/**
 * Kinds that aren't listed, such as `log`, count as `info`.
 */
const LEVELS: Record<string, Level> = { warning: 'warning', error: 'error', assert: 'error', debug: 'debug' };

/** What a page writes to its console, what fails in it, and what Chromium has to say of it. */
export function followConsole(devtools: DevTools, hear: (message: ConsoleMessage) => void): void {
  const pass = (kind: string, message: string, { url: sourceId = '', lineNumber = 0 } = {}) =>
    hear({ level: LEVELS[kind] ?? 'info', message, lineNumber, sourceId });

  devtools.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    // Objects come with a description in place of a value, while strings have only the value.
    const words = args.map(({ value, description }) => description ?? String(value));
    pass(type, words.join(' '), stackTrace?.callFrames[0]);
  });
  // What remains in `source` includes the address and line, which `pass` picks out.
  devtools.on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception, ...source } }) => {
    pass('error', `${text} ${exception?.description ?? ''}`, source);
  });
  devtools.on('Log.entryAdded', ({ entry: { level, text, ...source } }) => pass(level, text, source));
}
