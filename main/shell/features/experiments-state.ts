import type { MeetingNotesState } from '../../meetings/meeting-notes-state.ts';
import type { Announcement } from '../news/whats-new.ts';

/** What the windows may offer: flags of the account, and what this computer can do. */
export interface ExperimentsState {
  meetingCapture: boolean;
  flags: { readonly [flag: string]: boolean };
  announcements: Announcement[];
  tovra?: TovraAccess;
  /** Only while meeting notes can be taken. */
  meetingNotes?: MeetingNotesState;
}

/** Tovra: not paired, paired, or paired and switched off. */
export type TovraAccess = 'connect' | 'connected' | 'paused';
