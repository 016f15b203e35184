/** Asks for the transcript of a recording that has none. */
import { t } from '../../../../catalogs/app-language.ts';
import { filledText, present, recordOf } from '../../../base/values/stored-values.ts';
import type { SessionRecord } from '../../../conversation/events/session-record.ts';
import { LibraryError } from '../../library-error.ts';
import { assertCurrent, type LibraryScope, orNothing } from '../../mirror/scope.ts';
import { writeOptimistically } from '../../mirror/writes.ts';
import { refreshSession, withState } from '../session-rows.ts';

const ANY_LANGUAGE = 'auto';

export async function transcribe(scope: LibraryScope, sessionId: string): Promise<void> {
  const { sessions, deps } = scope;
  const session = sessions.get(sessionId);
  const [audioId] = Object.keys(recordOf(session?.state?.audioProfiles));
  if (!session || audioId === undefined) throw new LibraryError(t('errors.no-audio'));
  const known = sessions.truth(sessionId);
  const wasLive = recordOf(session.state?.live).endedAt !== undefined;

  await writeOptimistically(scope, sessions, {
    shown: [[sessionId, submitted(session, audioId)]],
    async send() {
      const locale = wasLive ? await meetingLocale(scope) : ANY_LANGUAGE;
      const answer = await deps.api.requestTranscription(sessionId, audioId, locale, true);
      const wasThere = recordOf(answer).alreadyTranscribed === true;
      assertCurrent(scope);
      if (wasThere) await orNothing(refreshSession(scope, sessionId));
      return wasThere;
    },
    settle(wasThere) {
      // It stays "submitted" until the back end's next row, unless that has come already.
      if (!wasThere && known && sessions.truth(sessionId) === known)
        sessions.assume(submitted(known, audioId));
    },
  });
}

function submitted(session: SessionRecord, audioId: string): SessionRecord {
  const profiles = recordOf(session.state?.audioProfiles);
  const profile = present({ ...recordOf(profiles[audioId]), status: 'submitted', failureReason: undefined });
  return withState(session, { audioProfiles: { ...profiles, [audioId]: profile } });
}

/** A meeting is transcribed only with the account's consent. */
async function meetingLocale(scope: LibraryScope): Promise<string> {
  const { extras } = await scope.deps.api.getUserSettings();
  assertCurrent(scope);
  if (recordOf(extras?.aiDataSharingConsent).granted !== true) {
    throw new LibraryError(t('processing.start-failed'));
  }
  return filledText(extras?.language) ?? ANY_LANGUAGE;
}
