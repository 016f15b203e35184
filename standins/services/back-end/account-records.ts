import type { SettingsExtras, UserSettings } from '../../../main/account/back-end/users.ts';

/** What the back end keeps of one account. Plain JSON records: they are written to a file as they are. */
export interface AccountRecords {
  /** The back end's own user record. An account that never signed in to the application has none. */
  user?: { id: string; displayName: string; email: string; createTime: string };
  settings: UserSettings & { extras: SettingsExtras };
  /** The features that are switched on or off for this account. A feature that isn't named is off. */
  flags: Record<string, boolean>;
  announcements: Record<string, AnnouncementPayload>;
}

export interface AnnouncementPayload {
  title: string;
  date: string;
  popup?: boolean;
  url?: string;
  linkLabel?: string;
  highlights?: { title: string; body: string; image?: string; alt?: string }[];
  more?: string[];
}

const FEATURES_FOR_ALL = [
  'context_layer',
  'experimental.dictation',
  'experimental.desktopRingDictation',
  'experimental.proposals',
  'experimental.mainChatAnyThread',
  'experimental.agentAutoRouting',
  'experimental.memory',
  'experimental.memoryImportExport',
  'experimental.scheduledTasks',
  'experimental.summaryInstructions',
  'experimental.sessionShare',
  'experimental.sessionAttachments',
  'experimental.todoAttachments',
  'experimental.activityStreaks',
  'experimental.audioDontKeep',
  'experimental.groupChat',
  'experimental.places',
  'experimental.aiUsageWeek',
  'experimental.weeklyLetter',
  'experimental.antigravity',
  'experimental.tovraGadget',
];

/** An account as it is before anything happened in it. */
export function newAccount(): AccountRecords {
  return {
    settings: { extras: {} },
    flags: Object.fromEntries(FEATURES_FOR_ALL.map((feature) => [feature, true])),
    announcements: {},
  };
}
