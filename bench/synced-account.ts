/** An account as it lies on this computer from the day before, to start the application with more than once. */
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { quit, signedInWindow } from '../e2e/person.ts';
import { removeHome, startApplication } from '../standins/desktop/driver/driver.ts';
import type { Account } from '../standins/services/accounts/account.ts';
import { startServices } from '../standins/services/services.ts';
import { untilCoreRests } from './core-work.ts';

export async function syncedAccount(account: Account) {
  const services = await startServices({ account });
  const home = await mkdtemp(join(tmpdir(), 'noriva-home-'));
  const start = () => startApplication({ services: services.origin, home });
  const first = await start();
  await signedInWindow(first);
  await untilCoreRests(first);
  await quit(first);
  await first.stop();
  return {
    start,
    async end() {
      await services.stop();
      await removeHome(home);
    },
  };
}
