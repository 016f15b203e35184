/** All that passes between the bar's page and the core. Both ends of the bridge are typed from here. */
import type { AppLanguage } from '../../../catalogs/languages.ts';
import type { DictationPermission, DictationPermissions } from '../dictation-permissions.ts';
import type { BarVisibility } from '../dictation-prefs.ts';
import type { DictationSource, DictationState } from '../dictation-state.ts';
import type { RingAction, RingSettings } from '../ring-settings.ts';
import type { BarDock, BarExtent, BlockedEdge } from './bar-layout.ts';

export interface BarConfig {
  dock: BarDock;
  blocked: BlockedEdge;
  /** For an hour, at the person's wish. */
  hidden: boolean;
  visibility: BarVisibility;
  /** Meeting notes can be started. */
  meetingNotes: boolean;
  /** The meeting's own pill stands in the bar's place. */
  meetingLive: boolean;
  /** The keys as this system writes them. */
  toggleKey: string | null;
  holdKey: string | null;
  ringAutoSend: boolean;
  ringAutoSendSupported: boolean;
  /** Whether a ring was ever connected here, and whether its invitation was declined. */
  ringSetup: { connected: boolean; dismissed: boolean };
}

export const BAR_OPEN_TARGETS = ['noriva', 'history', 'settings', 'ring'] as const;
export type BarOpenTarget = (typeof BAR_OPEN_TARGETS)[number];

export interface LatestDictation {
  id: string;
  text: string;
  source: DictationSource;
}

/** Those that answer with a boolean say whether the wish was taken. */
export interface BarRequests {
  getState: () => Promise<DictationState>;
  getConfig: () => Promise<BarConfig>;
  permissions: () => Promise<DictationPermissions | null>;
  allow: (permission: DictationPermission) => Promise<void>;
  start: () => Promise<void>;
  stop: () => Promise<void>;
  cancel: () => Promise<void>;
  undo: () => Promise<void>;
  latest: () => Promise<LatestDictation | null>;
  historyText: (id: string) => Promise<string | null>;
  retry: (id: string) => Promise<boolean>;
  copy: (id: string) => Promise<void>;
  open: (target: BarOpenTarget) => Promise<void>;
  meetingNotes: () => Promise<void>;
  menu: (which: 'microphone' | 'full') => Promise<void>;
  ringState: () => Promise<RingSettings | null>;
  ringAction: (action: RingAction) => Promise<void>;
  ringConnect: (deviceId: string) => Promise<boolean>;
  ringAutoSend: (isOn: boolean) => Promise<boolean>;
  /** Only while the ring is set up may the window take the keys. */
  ringSetupActive: (isActive: boolean) => Promise<void>;
  dismissRingSetup: () => Promise<boolean>;
}

/** Nothing answers these. */
export interface BarMessages {
  /** Whether the window takes the mouse, or lets it through to what lies below. */
  setInteractive: (isInteractive: boolean) => void;
  setExtent: (extent: BarExtent) => void;
  setDock: (dock: BarDock) => void;
  /** By its time the helper knows that the application came forward only for the bar. */
  press: (at: number) => void;
}

type Subscription<Payload extends unknown[]> = (listener: (...payload: Payload) => void) => () => void;

export interface BarEvents {
  onState: Subscription<[DictationState]>;
  onRingChange: Subscription<[RingSettings]>;
  onPermissionsChange: Subscription<[DictationPermissions]>;
  onHistoryChange: Subscription<[]>;
  onConfig: Subscription<[BarConfig]>;
  onRingSetupOpen: Subscription<[]>;
}

export interface BarBridge extends BarRequests, BarMessages, BarEvents {
  language: AppLanguage;
}

/** The first four are the main windows' too. */
export const BAR_EVENTS = {
  onState: 'dictationState',
  onRingChange: 'dictationRingChanged',
  onPermissionsChange: 'dictationPermissionsChanged',
  onHistoryChange: 'dictationHistoryChanged',
  onConfig: 'dictationBarConfig',
  onRingSetupOpen: 'dictationBarRingSetup',
} as const satisfies Record<keyof BarEvents, string>;

/** The channel of a request or a message. */
export const barChannel = (name: string) => `dictation-bar.${name}`;
