/**
 * A bad day: a restless person before the application, others at work in her account, and a world around them that
 * fails. Whatever they do, nothing crashes, nothing that was typed, said or sent is lost or doubled, each window shows
 * what a new one shows, and the application needs no more at the end than in the middle.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { removeHome } from '../standins/desktop/driver/driver.ts';
import { createCompany } from './company.ts';
import { beginDay, type Day, startAgain } from './day.ts';
import { ENDINGS, type Ending, NEW_LANGUAGE, quit } from './endings.ts';
import { lookAnew } from './fresh-look.ts';
import { moveHands } from './hands.ts';
import { createOwnWrites, type OwnWrites } from './own-writes.ts';
import { processesOf } from './processes.ts';
import { dictate } from './speech.ts';
import { createTroubles, type Troubles } from './troubles.ts';
import { isSignedIn, mainWindow, openPlace, signIn } from './way-in.ts';

const LOOK_AT_MEMORY_MS = 20_000;
/** A shorter one tells nothing of memory. */
const LONG_DAY_MS = 600_000;
const QUIET_EVERY_MS = 45_000;
const STEP_WITHIN_MS = 240_000;
/** What waits is sent again after a minute at the latest. */
const SETTLED_WITHIN_MS = 180_000;
/** By then a write that is sent twice has come twice. */
const AFTERWARDS_MS = 10_000;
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
  const settled = settle(day, ownWrites).catch(async (failure) => {
    await day.faults.add(`The evening failed: ${firstLine(failure)}`, await mainWindow(day));
  });
  await Promise.race([settled, day.application.exited]);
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
  const { dice, faults } = day;
  const company = createCompany(day);
  const begun = Date.now();
  let nextLook = forMs < LONG_DAY_MS ? Number.POSITIVE_INFINITY : begun + LOOK_AT_MEMORY_MS;
  let lastQuiet = begun;

  async function step(): Promise<void> {
    const window = await mainWindow(day);
    if (!(await isSignedIn(window))) {
      // Nobody could in the middle of it, and the day would go by at the door.
      await troubles.end(day);
      await signIn(window);
    } else if (Date.now() - lastQuiet > QUIET_EVERY_MS) {
      await troubles.end(day);
      await company.keepAgentAtWork();
      await lookAnew(day);
      for (const fault of await ownWrites.doubled(window)) await faults.add(fault, window);
      lastQuiet = Date.now();
    } else if (dice.chance(0.05)) faults.note(await ownWrites.writeOne(window));
    if (dice.chance(0.05)) faults.note(await company.actOnPhone());
    if (dice.chance(0.01)) faults.note(await dictate(day, window));
    if (Date.now() > nextLook) {
      const lookBegun = Date.now();
      // Of all places the one in which the day leaves the least.
      await openPlace(window, day, 'files');
      await day.memory.look(window);
      // On a busy machine a look takes long, and the day isn't there for it.
      nextLook = Date.now() + Math.max(LOOK_AT_MEMORY_MS, 10 * (Date.now() - lookBegun));
    }
    await troubles.step(day);
    await moveHands(day);
    await setTimeout(dice.between(0, 200));
  }

  function nextEnding(): Ending | undefined {
    // Later on the application runs through, so that its memory can be compared.
    const mayEnd = Date.now() - begun < forMs / 3;
    if (mayEnd && dice.chance(0.01)) return dice.pick(ENDINGS);
    return dice.chance(0.005) ? NEW_LANGUAGE : undefined;
  }

  async function breakOff(ending: Ending): Promise<string> {
    const window = await mainWindow(day);
    return dice.chance(0.3) ? dictate(day, window, ending) : ownWrites.breakOff(window, ending);
  }

  while (Date.now() - begun < forMs) {
    if (day.hasEnded()) await startAgain(day);
    const late = setTimeout(STEP_WITHIN_MS, 'late', { ref: false });
    const outcome = await Promise.race([step().catch(firstLine), day.application.exited, late]);
    if (outcome === 'late') faults.add('Nothing answers any more.', day.application.desktop);
    else if (outcome) faults.note(`  ${outcome}`);
    const next = day.hasEnded() ? undefined : nextEnding();
    if (next) faults.note(await breakOff(next).catch(firstLine));
  }
}

const firstLine = (failure: unknown) => String(failure).split('\n')[0] ?? '';

/** The world is well again: everything that waits goes out. */
async function settle(day: Day, ownWrites: OwnWrites): Promise<void> {
  const window = await mainWindow(day);
  if (!(await isSignedIn(window))) await signIn(window);
  day.faults.note(await ownWrites.writeOne(window).catch(firstLine));
  for (const begun = Date.now(); Date.now() - begun < SETTLED_WITHIN_MS; await setTimeout(1_000)) {
    if (!(await isSignedIn(window))) await signIn(window);
    if ((await ownWrites.astray()).length === 0) break;
  }
  await setTimeout(AFTERWARDS_MS);
  for (const fault of await ownWrites.astray()) await day.faults.add(fault, window);
  if (ownWrites.taken() === 0) await day.faults.add('Nothing could be written all day.', window);
}

async function end(day: Day): Promise<void> {
  if (!day.hasEnded()) await quit(day, await mainWindow(day));
  await day.application.stop();
  await setTimeout(PROGRAMS_ENDED_WITHIN_MS);
  for (const { pid, command } of processesOf(day.home)) {
    day.faults.add(`Left behind: ${command}`);
    process.kill(pid, 'SIGKILL');
  }
  await day.services.stop();
  await removeHome(day.home);
}

function choicesIn(args: string[]) {
  const text = { type: 'string' } as const;
  const { values } = parseArgs({ args, options: { minutes: text, seed: text } });
  const { minutes = '20', seed = String(Date.now() % 100_000) } = values;
  return { minutes: Number(minutes), seed: Number(seed) };
}
