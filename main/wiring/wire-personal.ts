/** What the application remembers of each account that is used on this computer. */
import type { EnvironmentName } from '../account/build-settings.ts';
import type { AuthService } from '../account/sign-in/sign-in-service.ts';
import type { LocalData } from '../account/stores/local-data.ts';
import { createRecordFile } from '../base/record-file.ts';
import { schedule } from '../base/schedule.ts';
import { isRecord, isTexts } from '../base/values/stored-values.ts';
import { createLocalCache } from '../library/local-cache.ts';
import { createUseStamps } from '../library/use-stamps.ts';
import { type AnnouncementsDeps, createAnnouncements } from '../shell/news/announcements.ts';
import { createLearnDesktop, type LearnDesktopDeps } from '../shell/onboarding/learn-desktop.ts';
import { isThreadOrder } from '../shell/thread-order/thread-order.ts';
import { createThreadOrder, type ThreadOrderDeps } from '../shell/thread-order/thread-order-service.ts';

export interface PersonalSurroundings {
  environment: EnvironmentName;
  inUserData: (...path: string[]) => string;
  api: LearnDesktopDeps['api'];
  auth: Pick<AuthService, 'owner'>;
  accountId: () => Promise<string | undefined>;
  /** The same, learning the id where it isn't known yet. */
  identifyAccount: () => Promise<string | undefined>;
  generation: () => number;
  localData: Pick<LocalData, 'open'>;
  learnChanged: LearnDesktopDeps['onChange'];
  threadOrderChanged: ThreadOrderDeps['onChange'];
  announcementsChanged: AnnouncementsDeps['onChange'];

  /** Keeps the pins of the threads. */
  library?: {
    pinSessions: ThreadOrderDeps['pins']['set'];
    pinnedSessions: ThreadOrderDeps['pins']['pinned'];
  };
}

export function wirePersonal(surroundings: PersonalSurroundings) {
  const { environment, inUserData, api, auth, accountId, generation, localData, library } = surroundings;
  return {
    learn: createLearnDesktop({
      api,
      accountId: surroundings.identifyAccount,
      generation,
      copies: createRecordFile<object>(inUserData('learn-desktop.json'), isRecord),
      onChange: surroundings.learnChanged,
      schedule,
    }),
    threadOrder: createThreadOrder({
      accountId,
      generation,
      orders: createRecordFile(inUserData('thread-order.json'), isThreadOrder),
      pins: {
        set: async (threadIds, pinned) => library?.pinSessions(threadIds, pinned),
        pinned: async (threadIds) => library?.pinnedSessions(threadIds) ?? new Set(),
      },
      onChange: surroundings.threadOrderChanged,
    }),
    announcements: createAnnouncements({
      environment,
      seen: createRecordFile(inUserData('whats-new-seen.json'), isTexts),
      owner: auth.owner,
      generation,
      onChange: surroundings.announcementsChanged,
    }),
    cache: createLocalCache({
      openStore: localData.open,
      nextStamp: createUseStamps(Date.now),
      log: console.error,
    }),
  };
}
