/**
 * A bad day: a restless person before the application, and a world around it that fails. Whatever they do, nothing
 * crashes, nothing that the application took is lost or doubled, and it needs no more at the end than in the middle.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { removeHome } from '../standins/desktop/driver/driver.ts';
import { beginDay, type Day, startAgain } from './day.ts';
import { moveHands } from './hands.ts';
import { createOwnWrites, type OwnWrites } from './own-writes.ts';
import { processesOf } from './processes.ts';
import { createTroubles, type Troubles } from './troubles.ts';
import { isSignedIn, mainWindow, openPlace, signIn, textsOf } from './way-in.ts';

const LOOK_AT_MEMORY_MS = 20_000;
const STEP_WITHIN_MS = 90_000;
/** What waits is sent again after a minute at the latest. */
const SETTLED_WITHIN_MS = 180_000;
/** By then a write that is sent twice has come twice. */
const AFTERWARDS_MS = 10_000;
const ENDED_WITHIN_MS = 60_000;
const PROGRAMS_ENDED_WITHIN_MS = 10_000;

/** Answers whether the application came through it. */
export async function soak(args: string[]): Promise<boolean> {
  const { minutes, seed } = choicesIn(args);
  const day = await beginDay(seed);
  console.log(`${minutes} bad minutes on ${day.platform}, with the seed ${seed}. Pictures: ${day.folder}`);
  const ownWrites = createOwnWrites(day);
  const troubles = createTroubles();

  await live(day, minutes * 60_000, ownWrites, troubles);
  if (day.hasEnded()) await startAgain(day);
  await troubles.end(day);
  await Promise.race([settle(day, ownWrites), day.application.exited]);
  const held = day.memory.thirds();
  writeFileSync(join(day.folder, 'memory.json'), JSON.stringify(held, undefined, 1));
  await end(day);

  for (const { name, looks, middle, last, hasGrown } of held) {
    console.log(
      `The ${name} held ${middle} bytes in the middle, ${last} at the end, of ${looks.length} looks`,
    );
    if (hasGrown) day.faults.add(`The ${name} holds more and more.`);
  }
  console.log(`${ownWrites.taken()} of ${ownWrites.all()} own writes were taken`);
  return day.faults.report();
}

/** One thing after another, so that the same seed makes the same day as far as the application lets it. */
async function live(day: Day, forMs: number, ownWrites: OwnWrites, troubles: Troubles): Promise<void> {
  const begun = Date.now();
  let lastLook = begun;

  async function step(): Promise<void> {
    await troubles.step(day);
    const window = await mainWindow(day);
    if (!(await isSignedIn(window))) {
      // Nobody could in the middle of it, and the day would go by at the door.
      await troubles.end(day);
      await signIn(window);
    } else if (day.dice.chance(0.05)) day.faults.note(await ownWrites.writeOne(window));
    if (Date.now() - lastLook > LOOK_AT_MEMORY_MS) {
      lastLook = Date.now();
      // Of all places the one in which the day leaves the least.
      await openPlace(window, day, 'files');
      await day.memory.look(window);
    }
    await moveHands(day);
    await setTimeout(day.dice.between(0, 200));
  }

  while (Date.now() - begun < forMs) {
    // Later on the application runs through, so that its memory can be compared.
    if (Date.now() - begun < forMs / 3 && day.dice.chance(0.01)) {
      day.faults.note('the application is killed');
      await day.application.kill();
    }
    if (day.hasEnded()) await startAgain(day);
    const late = setTimeout(STEP_WITHIN_MS, 'late', { ref: false });
    const outcome = await Promise.race([step().catch(String), day.application.exited, late]);
    if (outcome === 'late') day.faults.add('Nothing answers any more.', day.application.desktop);
    else if (outcome) day.faults.note(`  ${String(outcome).split('\n')[0]}`);
  }
}

/** The world is well again: everything that waits goes out. */
async function settle(day: Day, ownWrites: OwnWrites): Promise<void> {
  const window = await mainWindow(day);
  for (const begun = Date.now(); Date.now() - begun < SETTLED_WITHIN_MS; await setTimeout(1_000)) {
    if (!(await isSignedIn(window))) await signIn(window);
    if (ownWrites.astray(day.services).length === 0) break;
  }
  await setTimeout(AFTERWARDS_MS);
  for (const fault of ownWrites.astray(day.services)) await day.faults.add(fault, window);
  if (ownWrites.taken() === 0) await day.faults.add('Nothing was written all day.', window);
}

async function end(day: Day): Promise<void> {
  if (!day.hasEnded()) await quit(day);
  await day.application.stop();
  await setTimeout(PROGRAMS_ENDED_WITHIN_MS);
  for (const { pid, command } of processesOf(day.home)) {
    day.faults.add(`Left behind: ${command}`);
    process.kill(pid, 'SIGKILL');
  }
  await day.services.stop();
  await removeHome(day.home);
}

async function quit(day: Day): Promise<void> {
  const { application, faults, home } = day;
  const texts = await textsOf(await mainWindow(day));
  const hasGone = application.exited.then(() => true);
  void application.control('quit');
  const stopAndQuit = application.desktop.getByRole('button', { name: texts('dialogs.stop-quit') });
  // A menu that was left open may lie over it.
  stopAndQuit.dispatchEvent('click', {}, { timeout: ENDED_WITHIN_MS }).catch(() => {});
  const late = setTimeout(ENDED_WITHIN_MS, false, { ref: false });
  if (!(await Promise.race([hasGone, late]))) {
    for (const { command } of processesOf(home)) faults.note(`  still there: ${command}`);
    await faults.add('The application does not quit.', application.desktop);
  }
}

function choicesIn(args: string[]) {
  const text = { type: 'string' } as const;
  const { values } = parseArgs({ args, options: { minutes: text, seed: text } });
  const { minutes = '20', seed = String(Date.now() % 100_000) } = values;
  return { minutes: Number(minutes), seed: Number(seed) };
}
