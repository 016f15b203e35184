/** What the panel's two pages and the core send each other. All of it goes one way, and in order. */
import type { HourCycle } from '../../bridge/tables/bridge-object.ts';
import type { LiveAskAnswer } from '../ask/ask-answer.ts';
import type { LivePanelUpdate } from '../live-meeting.ts';
import type {
  MeetingAction,
  PanelAction,
  PanelEdge,
  PanelLevel,
  PanelNotes,
  PanelState,
  PanelTooltip,
} from './panel-messages.ts';

export interface ToPage {
  state: [state: PanelState, expanded: boolean, edge: PanelEdge];
  live: [update: LivePanelUpdate];
  level: [level: PanelLevel];
  tooltip: [tooltip: PanelTooltip, edge: PanelEdge];
  icon: [app: string, url: string];
  notes: [notes: PanelNotes];
  ask: [answer: LiveAskAnswer];
  askAdded: [meetingId: string, requestId: string, ok: boolean];
  flushNotes: [id: number];
}

export interface FromPage {
  action: [name: PanelAction];
  /** The reader is on the open transcript's newest line. */
  reading: [on: boolean];
  meeting: [action: MeetingAction];
  /** Into any of its fields. */
  typed: [];
  /** Beside the pill, clicks go to the window below. */
  pointer: [onPill: boolean];
  tooltip: [tooltip: PanelTooltip | null];
  /** From where the press began. */
  drag: [dx: number, dy: number, done: boolean];
  resize: [dy: number, done: boolean];
  /** The size that a card was drawn at, with its margin. */
  fit: [width: number, height: number];
  notesFlushed: [id: number];
}

export const channelToPage = (name: keyof ToPage) => `meeting-panel.${name}`;
/** Each message begins with its name. */
export const CHANNEL_FROM_PAGE = 'meeting-panel.message';

type On<Name extends keyof ToPage> = (listener: (...fields: ToPage[Name]) => void) => void;
type Send<Name extends keyof FromPage> = (...fields: FromPage[Name]) => void;

/** What both pages find under the name `panel`. Listeners stay for as long as their page. */
export interface PanelBridge {
  language: string;
  /** Nothing where the system leaves it to the language. */
  hourCycle: HourCycle | undefined;
  onState: On<'state'>;
  onLive: On<'live'>;
  onLevel: On<'level'>;
  onTooltip: On<'tooltip'>;
  onIcon: On<'icon'>;
  onNotes: On<'notes'>;
  onAsk: On<'ask'>;
  onAskAdded: On<'askAdded'>;
  /** The core is told when the listener has returned. */
  onFlushNotes: (listener: () => void) => void;
  /** Empty for a file that lies nowhere, as a pasted picture. */
  pathFor: (file: File) => string;
  act: Send<'action'>;
  reading: Send<'reading'>;
  meeting: Send<'meeting'>;
  typed: Send<'typed'>;
  pointer: Send<'pointer'>;
  tooltip: Send<'tooltip'>;
  drag: Send<'drag'>;
  resize: Send<'resize'>;
  fit: Send<'fit'>;
}
