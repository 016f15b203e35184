/**
 * The clock of this computer, which a person, a time server or an empty battery may set at any moment. The core and its
 * pages read the time of day from it; timers and `performance` go on as they did.
 */
import { type DevTools, inPassing } from '../browser/devtools.ts';
import { system, systemChanges } from './system.ts';

declare global {
  interface DateConstructor {
    aheadMs: number;
  }
}

/** Also runs in pages, so it uses nothing from outside itself. */
function keepTime(): void {
  const trueTime = Date.now;
  Object.assign(Date, { aheadMs: 0, now: () => trueTime() + Date.aheadMs });
  globalThis.Date = new Proxy(Date, {
    construct: (date, given, made) => Reflect.construct(date, given.length > 0 ? given : [date.now()], made),
  });
}

/** For a page, to run before its own code. */
export const clockScript = () => `(${keepTime})(); Date.aheadMs = ${system.clockAheadMs};`;

/** What a page is told holds also when it is loaded again. */
export function followClock(devtools: DevTools): void {
  const tell = () => {
    const source = `Date.aheadMs = ${system.clockAheadMs};`;
    inPassing(devtools.send('Page.addScriptToEvaluateOnNewDocument', { source }));
    inPassing(devtools.send('Runtime.evaluate', { expression: source }));
  };
  systemChanges.on('clockAheadMs', tell);
  devtools.once('close', () => systemChanges.off('clockAheadMs', tell));
}

const follow = () => Object.assign(Date, { aheadMs: system.clockAheadMs });
keepTime();
follow();
systemChanges.on('clockAheadMs', follow);
