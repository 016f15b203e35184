/** What goes wrong around the application: one thing after another, with a little peace between them. */
import type { Disturbance } from '../standins/services/server/disturbances.ts';
import type { Day } from './day.ts';
import { createDice } from './dice.ts';
import { programsOf } from './processes.ts';

/**
 * Without an `end` there is nothing to undo, yet the trouble still counts as the current one until
 * the next change.
 */
interface Trouble {
  name: string;
  begin: (day: Day) => unknown;
  end?: (day: Day) => unknown;
}

const TROUBLES: Trouble[] = [
  {
    name: 'no network',
    begin: ({ application }) => application.control('change', { online: false }),
    end: ({ application }) => application.control('change', { online: true }),
  },
  {
    name: 'no services',
    begin: ({ services }) => services.unplug(),
    end: ({ services }) => services.plugIn(),
  },
  {
    name: 'requests fail',
    begin({ services, dice }) {
      // Draws of its own, seeded by a single draw from the day's dice: however many requests come,
      // the day's later choices don't shift.
      const fate = createDice(dice.between(0, 1e9));
      services.disturbEach(() => (fate.chance(0.4) ? fate.pick(DISTURBANCES) : undefined));
    },
    end: ({ services }) => services.calm(),
  },
  {
    name: 'every answer is late',
    begin({ services, dice }) {
      const fate = createDice(dice.between(0, 1e9));
      const late = () => new Promise((resolve) => setTimeout(resolve, fate.between(400, 4_000)));
      services.disturbEach(() => ({ heldBy: late }));
    },
    end: ({ services }) => services.calm(),
  },
  { name: 'the chat is cut off', begin: ({ services }) => services.chat.close() },
  { name: 'the chat hangs', begin: ({ services }) => services.chat.fallSilent() },
  {
    name: 'asleep',
    begin: ({ application }) => application.control('suspend'),
    end: ({ application }) => application.control('resume'),
  },
  {
    name: 'the clock is set',
    // A pick of -60 sets the clock 3,600,000 ms back.
    begin: ({ application, dice }) =>
      application.control('change', { clockAheadMs: (dice.pick(CLOCK_MINUTES) ?? 0) * 60_000 }),
    end: ({ application }) => application.control('change', { clockAheadMs: 0 }),
  },
  {
    name: 'files are held',
    begin: ({ application }) => application.control('change', { filesHeldMs: 50 }),
    end: ({ application }) => application.control('change', { filesHeldMs: 0 }),
  },
  { name: 'a program is killed', begin: killProgram },
];

const CLOCK_MINUTES = [-24 * 60, -60, -10, 10, 60, 24 * 60];

const DISTURBANCES: Disturbance[] = [
  { gateway: 403 },
  { gateway: 404 },
  { gateway: 502 },
  { status: 500 },
  { status: 503 },
  { status: 429 },
  { status: 401 },
  'cut',
  'answer lost',
  'silence',
];

/**
 * Picks among the programs of this day's home folder only. Where none runs, nothing is killed or
 * noted. One that exits between the listing and the kill makes `process.kill` throw, which fails
 * the step.
 */
function killProgram({ home, dice, faults }: Day): void {
  const program = dice.pick(programsOf(home));
  if (!program) return;
  faults.note(`killed ${program.command}`);
  process.kill(program.pid, 'SIGKILL');
}

export function createTroubles() {
  let current: Trouble | undefined;
  let stepsLeft = 0;

  // The old trouble ends before the next begins, so two never overlap. `current` is set before
  // `begin` is awaited: a trouble that fails halfway through its beginning is still ended by the
  // next change.
  async function change(day: Day, next: Trouble | undefined): Promise<void> {
    await current?.end?.(day);
    current = next;
    if (!next) return;
    day.faults.note(`trouble: ${next.name}`);
    await next.begin(day);
  }

  return {
    /** Goes along with each step of the person. */
    async step(day: Day): Promise<void> {
      // After a draw of 10, ten calls return here and the eleventh changes something.
      if (stepsLeft-- > 0) return;
      stepsLeft = day.dice.between(10, 80);
      // Trouble and peace take turns, each for a newly drawn number of steps.
      await change(day, current ? undefined : day.dice.pick(TROUBLES));
    },
    async end(day: Day): Promise<void> {
      // With no steps left and no current trouble, the very next `step` begins a new one.
      stepsLeft = 0;
      await change(day, undefined);
      // Sent even when no trouble is current. It also resets `locked` and `idleSeconds`, which
      // none of the troubles here touch.
      const everythingWell = { online: true, locked: false, idleSeconds: 0, clockAheadMs: 0, filesHeldMs: 0 };
      await day.application.control('change', everythingWell);
    },
  };
}

export type Troubles = ReturnType<typeof createTroubles>;
