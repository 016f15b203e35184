import type { EnvironmentName } from '../../account/build-settings.ts';
import { DESKTOP_RING_DICTATION } from '../../account/feature-flags.ts';

/** Whether the ring may be used at all: always in development, elsewhere where the account has it switched on. */
export function ringInputEnabled(
  environment: EnvironmentName,
  flags: { readonly [flag: string]: boolean | undefined },
): boolean {
  return environment === 'dev' || flags[DESKTOP_RING_DICTATION] === true;
}
