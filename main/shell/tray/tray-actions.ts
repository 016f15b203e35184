import type { PauseLength } from '../../meetings/meeting-preferences.ts';

/** What the rows of the tray's menu do. */
export interface TrayActions {
  openNoriva: () => void;
  openPlan: (plan: { id: string; sessionId: string }) => void;
  openConversation: (sessionId: string) => void;
  openNeedsYou: () => void;
  openSettings: (page?: 'meetings') => void;
  startMeetingNotes: () => void;
  endMeeting: () => void;
  pauseMeetingNotes: (length: PauseLength) => void;
  resumeMeetingNotes: () => void;
  /** Or stops it. */
  startDictation: () => void;
  pasteLastDictation: () => void;
  openDictationHistory: () => void;
  /** None for whichever the system uses. */
  setDictationMicrophone: (uid: string | null) => void;
  quit: () => void;
}
