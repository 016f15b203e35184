/** Tells when the notes of a meeting are written, which takes a while after it has gone up. */
import { language, t } from '../../../catalogs/app-language.ts';
import type { LibrarySession } from '../../library/records/library-session.ts';
import type { Route } from '../windows/window-tabs.ts';
import type { BannerCopy, PostBanner } from './banner-poster.ts';

export interface UploadedMeeting {
  meetingId: string;
  appName: string | null;
  /** Milliseconds. */
  startedAt: number;
  audio: { durationSeconds: number };
}

export interface NotesReadyDeps {
  /** The recordings of the account. */
  sessions: () => Promise<readonly Pick<LibrarySession, 'id' | 'notesReady'>[]>;
  enabled: () => boolean;
  focusedRoute: () => Route | undefined;
  show: PostBanner;
  open: (sessionId: string) => void;
  outcome: (meetingId: string, outcome: 'ready' | 'none') => void;
}

interface Expected {
  meetingId: string;
  copy: BannerCopy;
}

export function createNotesReady({ sessions, enabled, focusedRoute, show, open, outcome }: NotesReadyDeps) {
  const expected = new Map<string, Expected>();

  function isInFront(sessionId: string): boolean {
    const route = focusedRoute();
    return route?.section === 'sessions' && route.selectedId === sessionId;
  }

  return {
    expect(sessionId: string, meeting: UploadedMeeting): void {
      expected.set(sessionId, { meetingId: meeting.meetingId, copy: notesReadyCopy(meeting) });
    },

    /** For whenever the recordings may have changed. */
    async check(): Promise<void> {
      if (expected.size === 0) return;
      const asked = [...expected];
      const recordings = await sessions().catch(() => undefined);
      if (!recordings) return;
      for (const [sessionId, meeting] of asked) {
        const session = recordings.find(({ id }) => id === sessionId);
        const isWaiting = session !== undefined && !session.notesReady;
        if (isWaiting || expected.get(sessionId) !== meeting) continue;
        expected.delete(sessionId);
        outcome(meeting.meetingId, session ? 'ready' : 'none');
        if (session && enabled() && !isInFront(sessionId)) show(meeting.copy, () => open(sessionId));
      }
    },
  };
}

export function notesReadyCopy({ appName, startedAt, audio }: UploadedMeeting): BannerCopy {
  const clock = new Intl.DateTimeFormat(language, { hour: 'numeric', minute: '2-digit' });
  const time = clock.formatRange(startedAt, startedAt + audio.durationSeconds * 1000);
  return { title: t('notify.notes-ready'), body: `${appName || t('notify.meeting')} · ${time}` };
}
