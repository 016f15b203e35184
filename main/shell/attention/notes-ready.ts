/** Tells when the notes of a meeting are written, which takes a while after it has gone up. */
import { language, t } from '../../../catalogs/app-language.ts';
import type { Now } from '../../base/schedule.ts';
import type { HourCycle } from '../../bridge/tables/bridge-object.ts';
import type { LibrarySession } from '../../library/records/library-session.ts';
import type { Route } from '../windows/window-tabs.ts';
import type { BannerCopy, PostBanner } from './banner-poster.ts';

/** Without speech or consent a meeting never gets notes. */
const PATIENCE_MS = 24 * 3_600_000;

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
  elapsed: Now;
  hourCycle: () => HourCycle | undefined;
}

interface Expected {
  meetingId: string;
  since: number;
  copy: BannerCopy;
}

export function createNotesReady(deps: NotesReadyDeps) {
  const { sessions, enabled, focusedRoute, show, open, outcome, elapsed, hourCycle } = deps;
  const expected = new Map<string, Expected>();

  function isInFront(sessionId: string): boolean {
    const route = focusedRoute();
    return route?.section === 'sessions' && route.selectedId === sessionId;
  }

  return {
    expect(sessionId: string, meeting: UploadedMeeting): void {
      const { meetingId } = meeting;
      expected.set(sessionId, { meetingId, since: elapsed(), copy: notesReadyCopy(meeting, hourCycle()) });
    },

    /** For whenever the recordings may have changed. */
    async check(): Promise<void> {
      if (expected.size === 0) return;
      const asked = [...expected];
      const recordings = await sessions().catch(() => undefined);
      if (!recordings) return;
      for (const [sessionId, meeting] of asked) {
        const session = recordings.find(({ id }) => id === sessionId);
        const isReady = session?.notesReady;
        const isWaiting = session && !isReady && elapsed() - meeting.since < PATIENCE_MS;
        if (isWaiting || expected.get(sessionId) !== meeting) continue;
        expected.delete(sessionId);
        outcome(meeting.meetingId, isReady ? 'ready' : 'none');
        if (isReady && enabled() && !isInFront(sessionId)) show(meeting.copy, () => open(sessionId));
      }
    },
  };
}

export function notesReadyCopy(
  { appName, startedAt, audio }: UploadedMeeting,
  hourCycle?: HourCycle,
): BannerCopy {
  const clock = new Intl.DateTimeFormat(language, { hour: 'numeric', minute: '2-digit', hourCycle });
  const time = clock.formatRange(startedAt, startedAt + audio.durationSeconds * 1000);
  return { title: t('notify.notes-ready'), body: `${appName || t('notify.meeting')} · ${time}` };
}
