/**
 * Decides whether meeting notes are on, whether the helper may do meeting work, and whether it runs at all: it also
 * serves dictation. A pause waits for the meeting under way and for its upload; a sign-out waits for nothing.
 */
export interface MeetingCapture {
  /** Pages, the tray and the bar show meeting notes only then. */
  isOn: () => boolean;
  meetingsAllowed: () => boolean;
  /** For whenever one of the things that it is given may have changed. */
  reconcile: () => void;
}

export interface MeetingCaptureDeps {
  signedIn: () => boolean;
  /** This computer has a helper. */
  allowed: () => boolean;
  /** Dictation wants the helper. */
  dictation: () => boolean;
  paused: () => boolean;
  /** The supervisor of what runs on this computer. */
  core: () => {
    getStatus: () => { meeting: { active: object | null; finishing?: boolean } };
    setMeetingCapture: (running: boolean) => void;
  };
  onChange: () => void;
}

export function createMeetingCapture(deps: MeetingCaptureDeps): MeetingCapture {
  let flags = { on: false, meetings: false, running: false };

  return {
    isOn: () => flags.on,
    meetingsAllowed: () => flags.meetings,
    reconcile() {
      const before = flags;
      const { active, finishing = false } = deps.core().getStatus().meeting;
      const signedIn = deps.signedIn();
      const capturing = active !== null;
      const on = signedIn && (deps.allowed() || (before.on && capturing));
      const meetings = on && (!deps.paused() || capturing || (before.meetings && finishing));
      const running = signedIn && (meetings || deps.dictation());
      // All are settled before anybody is told: what they do about it leads back here.
      flags = { on, meetings, running };
      if (running !== before.running) deps.core().setMeetingCapture(running);
      if (on !== before.on || meetings !== before.meetings) deps.onChange();
    },
  };
}
