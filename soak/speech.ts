/** What was said into a dictation is never lost: it is pasted, or waits in the history with its text or its sound. */
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { type Day, startAgain } from './day.ts';
import type { Ending } from './endings.ts';
import { isSignedIn, mainWindow, signIn } from './way-in.ts';

const LISTENS_WITHIN_MS = 10_000;
const HEARD_WITHIN_MS = 30_000;
/** A relay that doesn't answer is given up after a while, and then gets the whole recording once more. */
const KEPT_WITHIN_MS = 90_000;
const LOOK_AGAIN_MS = 250;

/** With an ending she is cut off. Answers what happened, in words. */
export async function dictate(day: Day, window: Page, ending?: Ending): Promise<string> {
  const word = `spoken-${day.dice.between(1, 1e9)}`;
  const { control } = day.application;
  // A key that somebody left pressed listens on whatever happens, and would seem to be this dictation.
  await window.evaluate(() => globalThis.window.noriva.dictation.stop());
  await comesTrue(HEARD_WITHIN_MS, async () => !(await listens(window)));
  const earlier = await rowsIn(window);
  await window.evaluate(() => globalThis.window.noriva.dictation.start());
  if (!(await comesTrue(LISTENS_WITHIN_MS, () => listens(window)))) return 'nothing listens to her';

  const what = `said ${word}${ending ? `, and ${ending.name}` : ''}`;
  day.faults.note(`speaks: ${what}`);
  const isSaid = control('say', `Keep the ${word}`);
  // A meeting may listen, too, and have heard it all before this microphone was open.
  if (!(await comesTrue(HEARD_WITHIN_MS, () => hears(window)))) {
    await window.evaluate(() => globalThis.window.noriva.dictation.cancel());
    return 'her microphone was silent';
  }
  await Promise.race([isSaid, setTimeout(HEARD_WITHIN_MS)]);
  if (ending) await ending.end(day, window);
  else await window.evaluate(() => globalThis.window.noriva.dictation.stop());
  if (day.hasEnded()) await startAgain(day);
  if (ending?.dropsSpeechOn === day.platform) return 'she has given it up';

  const after = await mainWindow(day);
  let isGivenUp: boolean | undefined;
  const isKept = await comesTrue(KEPT_WITHIN_MS, async () => {
    if (!(await isSignedIn(after))) {
      // She may have signed out just before, which takes a moment. Else the history is still her account's.
      isGivenUp ??= await hasSignedOut(after);
      if (isGivenUp) return true;
      await signIn(after);
    }
    const rows = await rowsIn(after);
    const isNew = rows.some((id) => !earlier.includes(id));
    return isNew || (await day.application.control('fieldText')).includes(word);
  });
  if (isGivenUp) return 'she has signed out, and given it up';
  if (!isKept) await day.faults.add(`What she said is nowhere: ${what}.`, after);
  return isKept ? 'it is kept' : 'it is lost';
}

/** A sign-in that ends by itself says so. */
const hasSignedOut = (window: Page) =>
  window.evaluate(async () => {
    const state = await globalThis.window.noriva.auth.getState();
    return state.status === 'signed_out' && !state.error;
  });

const listens = (window: Page) =>
  window.evaluate(async () => (await globalThis.window.noriva.dictation.getState()).phase === 'listening');

const hears = (window: Page) =>
  window.evaluate(async () => (await globalThis.window.noriva.dictation.getState()).level > 0);

/** None while the account is being read. */
const rowsIn = (window: Page) =>
  window.evaluate(async () => {
    const { rows } = await globalThis.window.noriva.dictation.history.list();
    return rows.filter(({ text, hasAudio }) => text || hasAudio).map(({ id }) => id);
  });

async function comesTrue(withinMs: number, look: () => Promise<boolean>): Promise<boolean> {
  for (const begun = Date.now(); Date.now() - begun < withinMs; await setTimeout(LOOK_AGAIN_MS)) {
    if (await look().catch(() => false)) return true;
  }
  return false;
}
