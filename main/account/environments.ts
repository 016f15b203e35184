import { homedir } from 'node:os';
import { join } from 'node:path';
import { ENVIRONMENT_NAMES, ENVIRONMENTS, type Environment } from './build-settings.ts';

const INTERNAL_BUILD = 'Noriva Internal';

/** The environment that `NORIVA_ENV` asks for. A wrong value stops the start: guessing could reach real accounts. */
export function resolveEnvironment(value: string | undefined, isPackaged: boolean): Environment {
  const asked = value?.trim().toLowerCase();
  if (!asked) return isPackaged ? ENVIRONMENTS.prod : ENVIRONMENTS.dev;
  if (asked === 'production') return ENVIRONMENTS.prod;
  const name = ENVIRONMENT_NAMES.find((each) => each === asked);
  if (!name) throw new Error(`Unknown NORIVA_ENV "${value}". Use dev, staging or prod.`);
  return ENVIRONMENTS[name];
}

/** The origin of the sign-in provider's frontend API, which the publishable key holds as base64 text. */
export function clerkFrontendApi(publishableKey: string): string {
  const encoded = /^pk_(?:test|live)_([A-Za-z0-9+/=_-]+)$/.exec(publishableKey)?.[1] ?? '';
  const host = /^([a-z0-9.-]+)\$$/.exec(Buffer.from(encoded, 'base64').toString())?.[1];
  if (!host) throw new Error('Invalid Clerk publishable key.');
  return `https://${host}`;
}

export interface DesktopHomeOptions {
  env?: NodeJS.ProcessEnv;
  home?: string;
  appName?: string;
}

/**
 * Gives the production and the internal build an agent daemon of their own, beside a developer's. The daemon
 * inherits this process's environment, so this runs before any child starts.
 */
export function adoptDesktopHome(
  target: Environment,
  { env = process.env, home = homedir(), appName = 'Noriva' }: DesktopHomeOptions = {},
): void {
  const internal = appName === INTERNAL_BUILD;
  if (target.name === 'prod') {
    env.NORIVA_DESKTOP_HOME ||= join(home, internal ? '.noriva-desktop-internal' : '.noriva-desktop-prod');
  }
  if (internal) env.NORIVA_DESKTOP_PROFILE ||= 'internal';
}
