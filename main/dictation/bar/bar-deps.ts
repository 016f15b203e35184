/** What the bar is made with. Its window and the displays are the platform's, as far as the bar uses them. */
import type { MenuItemConstructorOptions } from 'electron';
import type { RecordFile } from '../../base/record-file.ts';
import type { Now, Schedule } from '../../base/schedule.ts';
import type { DictationService } from '../dictation-service.ts';
import type { AudiencePage, DictationAudience } from './audience.ts';
import type { BarMessages, BarOpenTarget, BarRequests } from './bar-bridge.ts';
import type { Area, BarDock } from './bar-layout.ts';

export interface DictationBarDeps {
  platform: NodeJS.Platform;
  createWindow: (owner: BarWindowOwner) => BarWindow;
  displays: Displays;
  audience: Pick<DictationAudience, 'add'>;
  dictation: DictationService;
  /** By the display's id. */
  docks: RecordFile<BarDock>;
  meetingNotes: {
    available: () => boolean;
    live: () => boolean;
    start: () => unknown;
    /** Where the meeting's pill will appear. */
    place: (dock: BarDock, display: Area) => void;
  };
  /** Shows the main window there. */
  open: (target: BarOpenTarget) => void;
  /** Another party's words as a menu must be given them. */
  menuText: (text: string) => string;
  now: Now;
  schedule: Schedule;
}

export interface Display {
  id: number;
  bounds: Area;
  workArea: Area;
}

export interface Displays {
  nearestPointer: () => Display;
  /** Answers what ends the watch. */
  watch: (changed: () => void) => () => void;
}

export type MenuItem = Omit<MenuItemConstructorOptions, 'click' | 'submenu'> & {
  click?: () => void;
  submenu?: MenuItem[];
};

/** It begins hidden, and takes neither the mouse nor the keys. */
export interface BarWindow {
  page: AudiencePage;
  setBounds: (bounds: Area) => void;
  showInactive: () => void;
  focus: () => void;
  setFocusable: (isFocusable: boolean) => void;
  setInteractive: (isInteractive: boolean) => void;
  popUp: (menu: MenuItem[]) => void;
  reload: () => void;
  destroy: () => void;
}

/** What comes from the page is unchecked. */
export interface BarOperations {
  requests: {
    [Name in keyof BarRequests]: (
      input?: unknown,
    ) => ReturnType<BarRequests[Name]> | Awaited<ReturnType<BarRequests[Name]>>;
  };
  messages: Record<keyof BarMessages, (input: unknown) => void>;
}

export interface BarWindowOwner extends BarOperations {
  loaded: () => void;
  closed: () => void;
}
