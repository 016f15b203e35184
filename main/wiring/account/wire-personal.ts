/** What the application remembers of each account that is used on this computer. */
import type { Environment } from '../../account/build-settings.ts';
import type { AuthService } from '../../account/sign-in/sign-in-service.ts';
import type { LocalData } from '../../account/stores/local-data.ts';
import type { Outbox } from '../../account/stores/outbox.ts';
import { createRecordFile } from '../../base/record-file.ts';
import { schedule } from '../../base/schedule.ts';
import { isRecord, isTexts } from '../../base/values/stored-values.ts';
import type { Library } from '../../library/library.ts';
import { createLocalCache } from '../../library/local-cache.ts';
import { createUseStamps } from '../../library/use-stamps.ts';
import { createAnnouncements } from '../../shell/news/announcements.ts';
import { createLearnDesktop, type LearnDesktopDeps } from '../../shell/onboarding/learn-desktop.ts';
import { isThreadOrder } from '../../shell/thread-order/thread-order.ts';
import { createThreadOrder } from '../../shell/thread-order/thread-order-service.ts';
import { createHandOver } from '../../shell/windows/hand-over.ts';
import { createWindowDrafts } from '../../shell/windows/window-drafts.ts';
import type { MainWindows } from '../shell/wire-windows.ts';

export interface PersonalSurroundings {
  target: Environment;
  inUserData: (...path: string[]) => string;
  api: LearnDesktopDeps['api'];
  auth: Pick<AuthService, 'owner'>;
  accountId: () => Promise<string | undefined>;
  /** The same, learning the id where it isn't known yet. */
  telemetryAccountId: () => Promise<string | undefined>;
  generation: () => number;
  localData: Pick<LocalData, 'open'>;
  outbox: Pick<Outbox, 'open'>;
  windows: Pick<MainWindows, 'send' | 'manager'>;
  pushFeatures: () => void;
  /** Keeps the pins of the threads. */
  library: Pick<Library, 'pinSessions' | 'pinnedSessions'>;
}

export function wirePersonal(surroundings: PersonalSurroundings) {
  const { target, windows, inUserData, api, auth, accountId, generation, localData, outbox, library } =
    surroundings;
  return {
    learn: createLearnDesktop({
      api,
      accountId: surroundings.telemetryAccountId,
      generation,
      copies: createRecordFile<object>(inUserData('learn-desktop.json'), isRecord),
      onChange: (state) => windows.send('learnChanged', state),
      schedule,
    }),
    threadOrder: createThreadOrder({
      accountId,
      generation,
      orders: createRecordFile(inUserData('thread-order.json'), isThreadOrder),
      pins: { set: library.pinSessions, pinned: library.pinnedSessions },
      onChange: (order) => windows.send('threadOrderChanged', order),
    }),
    announcements: createAnnouncements({
      environment: target.name,
      seen: createRecordFile(inUserData('whats-new-seen.json'), isTexts),
      owner: auth.owner,
      generation,
      onChange: surroundings.pushFeatures,
    }),
    cache: createLocalCache({
      openStore: localData.open,
      nextStamp: createUseStamps(Date.now),
      log: console.error,
    }),
    drafts: createWindowDrafts({
      openStore: localData.open,
      openOutbox: outbox.open,
      windows: windows.manager,
    }),
    handOver: createHandOver({ windows: windows.manager, schedule }),
  };
}
