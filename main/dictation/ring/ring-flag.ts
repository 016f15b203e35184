import type { EnvironmentName } from '../../account/build-settings.ts';

const DESKTOP_RING_DICTATION = 'experimental.desktopRingDictation';

/** Whether the ring may be used at all: always in development, elsewhere where the account has it switched on. */
export function ringInputEnabled(
  environment: EnvironmentName,
  flags: { readonly [flag: string]: boolean | undefined },
): boolean {
  return environment === 'dev' || flags[DESKTOP_RING_DICTATION] === true;
}
