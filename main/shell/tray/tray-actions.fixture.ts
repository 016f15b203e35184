/*
 * Gives the tray's actions empty bodies, so that a menu can be built and its rows compared without
 * anything being carried out.
 */
import type { TrayActions } from './tray-actions.ts';

/** For a menu that is only read. */
export const IDLE_ACTIONS: TrayActions = {
  openNoriva() {},
  openPlan() {},
  openConversation() {},
  openNeedsYou() {},
  openSettings() {},
  startMeetingNotes() {},
  endMeeting() {},
  pauseMeetingNotes() {},
  resumeMeetingNotes() {},
  startDictation() {},
  pasteLastDictation() {},
  openDictationHistory() {},
  setDictationMicrophone() {},
  quit() {},
};
