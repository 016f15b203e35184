import { createHash } from 'node:crypto';
import type { EnvironmentName } from '../build-settings.ts';

/** The name of a file or folder that is one account's alone, and doesn't tell whose. */
export function accountFileName(environment: EnvironmentName, account: string): string {
  return createHash('sha256').update(`${environment}:${account}`).digest('hex').slice(0, 32);
}
