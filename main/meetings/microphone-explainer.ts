/**
 * Before the first meeting the main window says why the microphone is needed, and only then does the system ask.
 * A call that wants notes meanwhile is held by the helper, and begins when the person goes on.
 */
import type { MeetingPreferences } from './meeting-preferences.ts';

export interface MicrophoneExplainerDeps {
  /** The system has never asked. */
  isUndecided: () => boolean;
  askSystem: () => Promise<unknown>;
  preferences: Pick<MeetingPreferences, 'explained' | 'setExplained'>;
  inMeeting: () => boolean;
  startHeld: (bundleId: string) => void;
  startMeetingNotes: () => void;
  changed: () => void;
  showMainWindow: () => void;
}

export function createMicrophoneExplainer(deps: MicrophoneExplainerDeps) {
  const { preferences, changed } = deps;
  /** Without an application when notes were started by hand. */
  let held: { bundleId: string | null } | undefined;
  let asked = 1;

  const explainerDue = () =>
    deps.isUndecided() && (held !== undefined || (!preferences.explained() && !deps.inMeeting()));

  return {
    /** While it is owed, a number that grows with every call that waits for it. */
    explain: () => (explainerDue() ? asked : undefined),

    /** The window comes forward also for somebody who works from the tray. */
    permissionNeeded(bundleId: string | null): void {
      held = { bundleId };
      asked += 1;
      changed();
      deps.showMainWindow();
    },

    heldCallEnded(bundleId: string): void {
      if (held?.bundleId !== bundleId) return;
      held = undefined;
      changed();
    },

    async answerExplainer(proceed: boolean): Promise<void> {
      const call = held;
      held = undefined;
      preferences.setExplained();
      changed();
      if (!proceed) return;
      await deps.askSystem();
      if (call?.bundleId) deps.startHeld(call.bundleId);
      else if (call) deps.startMeetingNotes();
    },
  };
}
