/**
 * The first steps of a new user. Each is ticked when what it is about has worked for the first time, on this computer
 * or on any other device of the account. Here they are known at once and without a network; the account's settings
 * carry them to the other devices, and every read brings the two copies together.
 */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { StaleSessionError } from '../../account/sign-in/sign-in-errors.ts';
import type { RecordFile } from '../../base/record-file.ts';
import type { Schedule } from '../../base/schedule.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import { type LearnProgress, learnDesktopState, learnProgress, missing, union } from './learn-progress.ts';
import type { LearnState, LearnStep } from './learn-state.ts';

const FIRST_READ_MS = 3_000;

export interface LearnDesktopDeps {
  api: Pick<QuarroApi, 'getSettingsExtras' | 'patchSettingsExtras'>;
  /** Learns the id where the stored credential doesn't tell it yet. */
  accountId: () => Promise<string | undefined>;
  generation: () => number;
  /** By account. */
  copies: RecordFile<object>;
  onChange: (state: LearnState) => void;
  schedule: Schedule;
}

const run = withoutWaiting('[learn] cannot keep a first step:');

export function createLearnDesktop(deps: LearnDesktopDeps) {
  const { api, accountId, generation, copies, onChange, schedule } = deps;

  const announce = (progress: LearnProgress) => onChange(learnDesktopState(progress));

  /** What can't be sent now is sent with the next read. */
  async function send(part: LearnProgress): Promise<void> {
    await api.patchSettingsExtras({ learnDesktop: part }).catch(() => undefined);
  }

  async function write(part: LearnProgress, begun = generation()): Promise<void> {
    if (begun !== generation()) return;
    const account = await accountId();
    if (!account || begun !== generation()) return;
    const kept = learnProgress(copies.get(account));
    if (!missing(kept, part)) return;
    const progress = union(kept, part);
    copies.set(account, progress);
    announce(progress);
    void send(part);
  }

  async function read(): Promise<LearnState | null> {
    const begun = generation();
    const account = await accountId();
    if (!account || begun !== generation()) return null;
    const kept = copies.get(account);
    const synchronized = synchronize(account, begun);
    if (!kept) return learnDesktopState(await synchronized);
    // Without a network the copy kept here is all there is to tell.
    synchronized.catch(() => undefined);
    return learnDesktopState(learnProgress(kept));
  }

  async function synchronize(account: string, begun: number): Promise<LearnProgress> {
    const { learnDesktop } = await api.getSettingsExtras();
    if (begun !== generation()) throw new StaleSessionError();
    const shared = learnProgress(learnDesktop);
    const kept = learnProgress(copies.get(account));
    const progress = union(kept, shared);
    copies.set(account, progress);
    if (missing(kept, shared)) announce(progress);
    const unsent = missing(shared, kept);
    if (unsent) void send(unsent);
    return progress;
  }

  const tick = (step: LearnStep, begun: number) => write({ done: { [step]: true } }, begun);

  return {
    /** Nothing when nobody can tell soon. What is learnt later comes as a change. */
    get(): Promise<LearnState | null> {
      const late = new Promise<null>((resolve) => {
        schedule(() => resolve(null), FIRST_READ_MS);
      });
      return Promise.race([read().catch(() => null), late]);
    },
    finishIntro: () => write({ introDone: true }),
    dismissCard: () => write({ cardDismissed: true }),
    tick,

    /** Gives the work back as it is, and ticks the step once the work has succeeded under the same sign-in. */
    after<Answer>(
      step: LearnStep | undefined,
      work: Promise<Answer>,
      holds: (answer: Answer) => boolean = () => true,
    ): Promise<Answer> {
      if (!step) return work;
      const begun = generation();
      const follow = (answer: Answer) => run(() => (holds(answer) ? tick(step, begun) : undefined));
      work.then(follow, () => undefined);
      return work;
    },
  };
}
