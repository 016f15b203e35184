/*
 * Plays a two-hour recording at double speed with its transcript of 8,000 lines open, and measures
 * the script that this costs in a frame. An account holding the recording is built first; the
 * application then signs in, opens the transcript in full, sets the speed and starts playing from
 * the middle. Only after playback has run for a while are the rounds measured, and a check at the
 * end makes sure that it moved on.
 */
import { signedInWindow } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import type { Account } from '../standins/services/accounts/account.ts';
import { createDiary } from '../standins/services/accounts/diary.ts';
import { createLibrary } from '../standins/services/accounts/library.ts';
import { addPeople } from '../standins/services/accounts/mika/people.ts';
import { addSettings } from '../standins/services/accounts/mika/settings.ts';
import { mikaHerself } from '../standins/services/accounts/mika.ts';
import { addRecording } from '../standins/services/accounts/recordings.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { median, SCRIPT_MS, workOfFrames } from './page-work.ts';

const LINES = 8000;
/**
 * On average a line takes 0.9 seconds, so a round of 2 seconds at double speed passes about four
 * of them.
 */
const MINUTES = 120;
const TITLE = 'The whole assembly';
const SPEAKERS = ['Mika', 'Elin', 'Priya', 'Tomás'];
const ROUNDS = 7;
/** Some lines begin in each. */
const ROUND_MS = 2000;

function accountWithTranscript(): Account {
  const library = createLibrary(mikaHerself(), createDiary(Date.now()));
  addSettings(library);
  addPeople(library);
  const said = (line: number) =>
    `${SPEAKERS[line % SPEAKERS.length]}: ${'The harbour needs a longer pier. '.repeat(1 + (line % 5))}`;
  addRecording(library, {
    name: TITLE,
    title: TITLE,
    startedAt: library.diary.now - 24 * 3_600_000,
    minutes: MINUTES,
    gist: 'Everybody spoke.',
    notes: 'Everybody spoke.',
    transcript: Array.from({ length: LINES }, (_, line) => said(line)).join('\n'),
  });
  return { person: library.owner, records: library.records, contents: library.contents };
}

/** Of the worst frame in the middle one of some rounds. */
async function scriptWhilePlaying(): Promise<number> {
  const services = await startServices({ account: accountWithTranscript() });
  const application = await startApplication({ services: services.origin, platform: 'win32' });
  try {
    const window = await signedInWindow(application);
    await window.getByRole('navigation').getByRole('button', { name: 'Sessions', exact: true }).click();
    await window.getByRole('option', { name: TITLE }).click();
    await window.getByRole('tab', { name: 'Transcript' }).click();
    await window.getByRole('button', { name: 'Show more' }).waitFor({ state: 'detached', timeout: 120_000 });

    const speed = window.getByTitle('Playback speed');
    // The button steps through the speeds, so it is pressed until its label reads the wanted one.
    while ((await speed.innerText()) !== '2×') await speed.click();
    // A click lands on the middle of the slider, so playing starts about halfway, with many lines
    // before and after.
    await window.getByRole('slider', { name: 'Seek' }).click();
    await window.getByRole('button', { name: 'Play', exact: true }).click();
    await window.getByRole('button', { name: 'Pause', exact: true }).waitFor();
    // Leaves what starting to play sets off outside the first round.
    await window.waitForTimeout(ROUND_MS);

    const heard = () => window.locator('li[aria-current]').innerText();
    const before = await heard();
    const worst: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const { script } = await workOfFrames(window, () => window.waitForTimeout(ROUND_MS));
      worst.push(Math.max(...script));
    }
    // A recording that stalled would cost next to no script and pass for a very good result.
    if ((await heard()) === before) throw new Error('The recording stands still.');
    return median(worst);
  } finally {
    await application.stop();
    await services.stop();
  }
}

export const benchmarks: Benchmark[] = [
  {
    name: `milliseconds of script in a frame while a transcript of ${LINES} lines plays at double speed`,
    limit: SCRIPT_MS,
    run: scriptWhilePlaying,
  },
];
