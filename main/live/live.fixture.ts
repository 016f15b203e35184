/** The live meetings and their live session, joined as in the application, over the files of one folder. */
import { join } from 'node:path';
import type { HandClock } from '../base/fixtures/hand-clock.fixture.ts';
import { createRecordFile } from '../base/record-file.ts';
import { isText } from '../base/values/whole-record.ts';
import { openMeetingLines } from './kept/meeting-lines.ts';
import type { LiveMeeting, LivePanelUpdate } from './live-meeting.ts';
import { createLiveMeetings, type LiveMeetings, type LiveMeetingsDeps } from './meeting/live-meetings.ts';
import { createMeetingNotes } from './notes/notes-files.ts';
import { createLiveSession } from './session/live-session.ts';
import type { LiveSessionView } from './session/live-view.ts';
import { createSessionNotes, type SessionNotesDeps } from './session/session-notes.ts';
import { isLiveRecord, type LiveSessionDeps } from './session/writer-state.ts';

export const OWNER = 'user_mika';
export const MEETING = {
  meetingId: 'm1',
  appName: 'Zoom',
  startedAt: '2026-10-05T09:00:00.000Z',
  paused: false,
};

export interface LiveSetting extends Pick<LiveMeetingsDeps, 'mint' | 'connect'> {
  api: (owner: string) => ReturnType<LiveSessionDeps['api']> & ReturnType<SessionNotesDeps['api']>;
  folder: string;
  clock: HandClock;
  meetings?: Partial<LiveMeetingsDeps>;
  session?: Partial<LiveSessionDeps>;
}

export function joinLive({ folder, clock, api, mint, connect, ...overrides }: LiveSetting) {
  const lines = openMeetingLines(join(folder, 'lines.db'), Buffer.alloc(32, 7));
  const log: string[] = [];
  const rows: string[] = [];
  const last: { page?: LiveMeeting | null; panel?: LivePanelUpdate; view?: LiveSessionView } = {};
  const shared = { ...clock, log: (line: string) => void log.push(line) };
  const notes = createMeetingNotes(
    join(folder, 'notes.json'),
    join(folder, 'earlier-notes.json'),
    shared.log,
  );
  const sessionNotes = createSessionNotes({ ...shared, notes, api });
  const row = (change: string) => () => void rows.push(change);

  const session = createLiveSession({
    ...shared,
    platform: 'darwin',
    api,
    records: createRecordFile(join(folder, 'sessions.json'), isLiveRecord, { durable: true }),
    deletes: createRecordFile(join(folder, 'deletes.json'), isText, { durable: true }),
    rows: { hide: row('hide'), gone: row('gone'), restore: row('restore') },
    listed: row('listed'),
    deleteRefused: row('refused'),
    notes: sessionNotes,
    lines: () => lines,
    device: async () => undefined,
    created: (meetingId, sessionId) => meetings.uploaded(meetingId, sessionId),
    ...overrides.session,
  });
  const meetings: LiveMeetings = createLiveMeetings({
    ...shared,
    mint,
    connect,
    notes,
    account: async () => OWNER,
    ownerOf: () => undefined,
    language: async () => undefined,
    report: (event) => void log.push(`reported ${event}`),
    random: () => 1,
    emit(meeting) {
      last.page = meeting;
    },
    panel(update) {
      last.panel = update;
    },
    notesChanged: () => undefined,
    session: {
      withdrawn: session.withdrawn,
      changed(view) {
        last.view = view;
        session.changed(view);
      },
    },
    ...overrides.meetings,
  });
  return { meetings, session, notes, sessionNotes, lines, last, log, rows };
}
