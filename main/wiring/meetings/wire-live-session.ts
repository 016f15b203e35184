/** A meeting's live session on the back end, and the lines that this computer keeps for it. */
import { Notification } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { DatabaseKey } from '../../account/stores/encrypted-database.ts';
import { createRecordFile } from '../../base/record-file.ts';
import { elapsed, schedule } from '../../base/schedule.ts';
import { isText } from '../../base/values/whole-record.ts';
import type { Library } from '../../library/library.ts';
import { openedOnDemand } from '../../live/kept/kept-lines.ts';
import { meetingDevice } from '../../live/kept/meeting-device.ts';
import { openMeetingLines } from '../../live/kept/meeting-lines.ts';
import { createLiveSession, type LiveSession } from '../../live/session/live-session.ts';
import { isLiveRecord, type LiveSessionDeps } from '../../live/session/writer-state.ts';
import type { WiredAgents } from '../agents/wire-agents.ts';

export interface LiveSessionSurroundings {
  platform: NodeJS.Platform;
  inUserData: (...path: string[]) => string;
  apiUrl: string;
  apiFor: LiveSessionDeps['api'];
  accountId: () => Promise<string | undefined>;
  databaseKey: DatabaseKey;
  library: Pick<Library, 'add' | 'forget' | 'hideSessions' | 'restoreSessions'>;
  agents: () => Pick<WiredAgents, 'core' | 'thisComputer' | 'readPairing'>;
}

export function wireLiveSession(
  surroundings: LiveSessionSurroundings,
  meetings: Pick<LiveSessionDeps, 'notes' | 'created' | 'log'>,
): LiveSession {
  const { platform, inUserData, accountId, library, agents } = surroundings;
  const keptLines = openedOnDemand(
    () => openMeetingLines(inUserData('meeting-lines', 'lines.db'), surroundings.databaseKey()),
    meetings.log,
  );

  /** The library is the signed-in account's, and a meeting may be another's. */
  function inAccount(owner: string, work: () => Promise<void>): void {
    accountId()
      .then((account) => (account === owner ? work() : undefined))
      .catch((failure) => console.info(`[live-session] the list did not follow (${describeError(failure)})`));
  }

  return createLiveSession({
    ...meetings,
    platform,
    api: surroundings.apiFor,
    records: createRecordFile(inUserData('meeting-live-sessions.json'), isLiveRecord, { durable: true }),
    deletes: createRecordFile(inUserData('meeting-live-deletes.json'), isText, { durable: true }),
    rows: {
      hide: (owner, sessionId) => inAccount(owner, () => library.hideSessions([sessionId])),
      gone: (owner, sessionId) => inAccount(owner, () => library.forget(sessionId)),
      restore: (owner, sessionId) => inAccount(owner, () => library.restoreSessions([sessionId])),
    },
    listed: (owner, session) => inAccount(owner, () => library.add(session)),
    deleteRefused() {
      new Notification({ title: 'Noriva', body: t('notify.discard-failed') }).show();
    },
    lines: keptLines,
    device: (owner) =>
      meetingDevice(owner, {
        answersHost: agents().core.answersHost,
        linesKept: () => keptLines() !== undefined,
        listedThisMac: agents().thisComputer,
        account: accountId,
        pairing: agents().readPairing,
        apiUrl: surroundings.apiUrl,
      }),
    now: Date.now,
    elapsed,
    schedule,
  });
}
