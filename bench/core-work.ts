import type { RunningApplication } from '../standins/desktop/driver/driver.ts';

const LOOKS_EVERY_MS = 3_000;
const MOST_LOOKS = 300;
/** The share of a processor at which what is left comes round for ever. */
const AT_REST = 0.05;
const QUIET_LOOKS = 3;

/** After a sign-in the account still arrives for a while. */
export async function untilCoreRests({ control }: Pick<RunningApplication, 'control'>): Promise<void> {
  let quiet = 0;
  for (let look = 0; look < MOST_LOOKS && quiet < QUIET_LOOKS; look++) {
    const [before, begun] = [await control('worked'), performance.now()];
    await new Promise((resolve) => setTimeout(resolve, LOOKS_EVERY_MS));
    const share = ((await control('worked')) - before) / (performance.now() - begun);
    quiet = share < AT_REST ? quiet + 1 : 0;
  }
  if (quiet < QUIET_LOOKS) throw new Error('The core never comes to rest.');
}
