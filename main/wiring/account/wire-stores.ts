/** What is kept on this computer for the signed-in account, and what of its use is told to the back end. */
import { safeStorage } from 'electron';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { Environment } from '../../account/build-settings.ts';
import { createCoreUsage } from '../../account/core-usage/core-usage.ts';
import { createUsageReports } from '../../account/core-usage/usage-reports.ts';
import type { AuthService } from '../../account/sign-in/sign-in-service.ts';
import type { TokenVault } from '../../account/sign-in/token-vault.ts';
import { createDatabaseKey } from '../../account/stores/encrypted-database.ts';
import { createLocalData } from '../../account/stores/local-data.ts';
import { createOutbox } from '../../account/stores/outbox.ts';
import { schedule } from '../../base/schedule.ts';
import type { Trace } from '../../base/trace.ts';
import type { MainWindows } from '../shell/wire-windows.ts';

export interface StoreSurroundings {
  target: Environment;
  platform: string;
  inUserData: (...path: string[]) => string;
  vault: TokenVault;
  auth: Pick<AuthService, 'owner'>;
  api: QuarroApi;
  trace: Trace;
  /** Told the name of a core-usage operation that failed. */
  report: (operation: string) => void;
  windows: Pick<MainWindows, 'windowOf' | 'isWorkedIn'>;
}

export function wireStores(surroundings: StoreSurroundings) {
  const { target, platform, inUserData, vault, auth, api, trace, report, windows } = surroundings;

  const databaseKey = createDatabaseKey({
    filePath: inUserData('data-key.bin'),
    cipher: safeStorage,
    platform,
    onReplaced: () => console.error('[store] the database key could not be read; made a new one'),
  });
  const localData = createLocalData({
    dir: inUserData('data'),
    sessionId: async () => (await vault.read())?.sessionId,
    key: databaseKey,
    beforeDiscard: (store) => reports.retainResultDeliveryIntents(store),
  });
  const ofAccounts = {
    environment: target.name,
    owner: auth.owner,
    localData: localData.open,
    key: databaseKey,
  };
  const outbox = createOutbox({ ...ofAccounts, dir: inUserData('outbox') });
  const reports = createUsageReports({
    ...ofAccounts,
    dir: inUserData('usage-reports'),
    outbox: outbox.open,
  });
  const coreUsage = createCoreUsage({
    api,
    trace,
    report,
    platform: countedPlatform(platform),
    generation: vault.current,
    owner: auth.owner,
    reports,
    senderExists: (pageId) => windows.windowOf(pageId) !== undefined,
    focused: windows.isWorkedIn,
    now: Date.now,
    monotonic: () => performance.now(),
    schedule,
  });
  coreUsage.resume();

  return { databaseKey, localData, outbox, coreUsage };
}

/** The back end counts on these two only. */
function countedPlatform(platform: string) {
  if (platform === 'darwin') return 'macos';
  return platform === 'win32' ? 'windows' : undefined;
}
