import { randomUUID } from 'node:crypto';
import type { ComputerRecord } from '../../../main/account/back-end/computers.ts';
import type { PacketDelivery } from '../../../main/account/back-end/context-packets.ts';
import { SYNC_FROM_START } from '../../../main/account/back-end/sessions.ts';
import type { ItemTags } from '../../../main/account/back-end/tags.ts';
import type { SettingsExtras, UserSettings } from '../../../main/account/back-end/users.ts';
import type { OwnRequest } from '../../../main/agents/computer/agents-status.ts';
import type { ConversationTools } from '../../../main/agents/messages/agent-tools.ts';
import type { SessionEvent } from '../../../main/conversation/events/session-event.ts';
import type { FileReference } from '../../../main/conversation/message/handed-context.ts';
import type { VocabularyTerm, WeeklyLetter } from '../../../main/library/settings/account-settings.ts';
import type { Connections } from './account/connectors.ts';
import type { Plan } from './account/plan-limits.ts';
import type { User } from './account/user.ts';
import type { OpenTurn } from './agents/agent-turns.ts';
import type { StoredAutomation, StoredAutomationRun } from './agents/automations.ts';
import type { Checkpoint, StoredComputerSession } from './agents/computers.ts';
import type { Chain, StoredPlan } from './agents/plans.ts';
import type { StoredChatTask } from './chats/chat-queue.ts';
import type { Memory } from './chats/memory.ts';
import type { NorivaRun } from './chats/noriva-runs.ts';
import type { Contact } from './library/contacts.ts';
import type { StoredFile } from './library/files.ts';
import type { StoredPerson } from './library/persons.ts';
import type { StoredTodo, TodoModes } from './library/todos.ts';
import type { Observation } from './sessions/recording-timeline.ts';
import type { StoredSession } from './sessions/sessions.ts';
import type { Speakers } from './sessions/speakers.ts';
import type { Transcription } from './sessions/transcriptions.ts';

/** What the back end keeps of one account. Plain JSON records: they are written to a file as they are. */
export interface AccountRecords {
  /** The time of the newest change. */
  changedAt: string;
  /** Ids of what requests have made, by the keys under which they come again. */
  made: Record<string, string>;
  /** Ids of what the back end refuses to change or to delete, so that a request can fail in part. */
  locked: string[];

  /** The back end's own user record. An account that never signed in to the application has none. */
  user?: User;
  settings: UserSettings & { extras: SettingsExtras };
  vocabulary: VocabularyTerm[];
  plan: Plan;
  /** The features that are switched on or off for this account. A feature that isn't named is off. */
  flags: Record<string, boolean>;
  announcements: Record<string, AnnouncementPayload>;
  tovra: { enabled: boolean; isPaired: boolean };
  /** The rings that belong to the account, and whether the device service wraps its answers. */
  rings: StoredRing[];
  wrapsRingAnswers: boolean;

  persons: StoredPerson[];
  contacts: Contact[];
  deliveries: PacketDelivery[];

  sessions: StoredSession[];
  /** The log of each session, by its id, as are the two below. */
  events: Record<string, SessionEvent[]>;
  reads: Record<string, string>;
  speakers: Record<string, Speakers>;
  tags: ItemTags[];
  transcriptions: Transcription[];
  observations: Record<string, Observation>;

  todos: StoredTodo[];
  todoModes: TodoModes;

  files: StoredFile[];
  directories: string[];

  computers: ComputerRecord[];
  computerSessions: StoredComputerSession[];
  checkpoints: Checkpoint[];
  /** The ids of the links that open the application for this account. */
  openLinks: string[];
  turns: OpenTurn[];
  attachments: FileReference[];
  /** What the agent of a conversation may use, where the user has changed it. */
  tools: Record<string, ConversationTools>;
  plans: StoredPlan[];
  chains: Chain[];

  chatTasks: StoredChatTask[];
  norivaRuns: NorivaRun[];
  /** What the product AI itself asks about a computer. */
  ownRequests: (Pick<OwnRequest, 'request'> & { provider: 'noriva'; deviceName: string })[];
  automations: StoredAutomation[];
  automationRuns: StoredAutomationRun[];
  connections: Connections;
  memory: Memory;
  weeklyLetter: WeeklyLetter;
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

/** A ring as the device service lists it. */
export interface StoredRing {
  deviceType: number;
  bindStatus: number;
  delStatus: number;
  bluetoothMac: string;
  deviceName: string;
  /** Its serial number. */
  sn: string;
}

const FEATURES_FOR_ALL = [
  'context_layer',
  'context_layer_inference',
  'context_layer_voice',
  'context_layer_contacts',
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
    changedAt: SYNC_FROM_START,
    made: {},
    locked: [],
    settings: { extras: {} },
    vocabulary: [],
    plan: { id: 'starter', aiChats: 0, transcriptionMinutes: 0, aiWeekPercent: 0 },
    flags: Object.fromEntries(FEATURES_FOR_ALL.map((feature) => [feature, true])),
    announcements: {},
    tovra: { enabled: false, isPaired: false },
    rings: [],
    wrapsRingAnswers: false,
    persons: [],
    contacts: [],
    deliveries: [],
    sessions: [],
    events: {},
    reads: {},
    speakers: {},
    tags: [],
    transcriptions: [],
    observations: {},
    todos: [],
    todoModes: { sort_mode: 'due', interaction_mode: 'handoff_only', permission_mode: 'ask_irreversible' },
    files: [],
    directories: [],
    computers: [],
    computerSessions: [],
    checkpoints: [],
    openLinks: [],
    turns: [],
    attachments: [],
    tools: {},
    plans: [],
    chains: [],
    chatTasks: [],
    norivaRuns: [],
    ownRequests: [],
    automations: [],
    automationRuns: [],
    connections: {},
    memory: { state: 'ready', versionId: randomUUID(), about: [], recent: [], updates: [] },
    weeklyLetter: { enabled: false },
  };
}
