/** Who speaks in a recording, and the recordings that a person speaks in. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import type {
  LineSpeakers,
  LineSpeakersChange,
  NamingRecording,
  SpeakerEntry,
  SpokenLine,
} from '../../library/people/speakers.ts';
import { get, given, nothing, post, put, whole } from './operation.ts';

export interface SpeakerIdentityRecord extends StoredRecord {
  id: string;
  speakerNo: number;
  personId: string;
  displayName: string;
  /** "confirmed", "auto_confirmed" or a word for what still waits for the user. */
  status: string;
  source: string;
}

export interface SpeakerSuggestionRecord extends StoredRecord {
  id: string;
  speakerNo: number;
  personId?: string;
  displayName?: string;
  nameHint?: string;
  source: string;
  reason?: string;
}

export interface SpeakerLabel {
  speakerNo: number;
  personId: string;
  entry?: SpeakerEntry;
}

/** The lines as they are now, each with its event's new state. */
export interface ChangedLines extends LineSpeakers {
  lines: (SpokenLine & { customMetadata: StoredRecord; eventUpdateTime: string })[];
}

export interface PersonSessionPage {
  sessions: { id: string; title: string; createTime: string; durationMillis?: number }[];
  nextCursor?: string;
  total: number;
}

export const speakers = {
  listSpeakerIdentities: get(
    '/sessions/{sessionId}/speaker-identities',
    (sessionId: string) => ({ path: { sessionId } }),
    (answer: { identities: SpeakerIdentityRecord[] }) => answer.identities,
  ),
  labelSpeaker: post(
    '/sessions/{sessionId}/speaker-identities',
    (sessionId: string, body: SpeakerLabel) => ({ path: { sessionId }, body }),
    whole<{ labelId: string }>,
  ),
  resolveSpeakerIdentity: post(
    '/sessions/{sessionId}/speaker-identities/{identityId}/resolve',
    (sessionId: string, identityId: string, action: 'confirm' | 'reject') => ({
      path: { sessionId, identityId },
      body: { action },
    }),
    nothing,
  ),
  listSpeakerSuggestions: get(
    '/sessions/{sessionId}/speaker-suggestions',
    (sessionId: string) => ({ path: { sessionId } }),
    (answer: { suggestions: SpeakerSuggestionRecord[] }) => answer.suggestions,
  ),
  undoSpeakerLabel: post(
    '/sessions/{sessionId}/speaker-labels/{labelId}/undo',
    (sessionId: string, labelId: string) => ({ path: { sessionId, labelId } }),
    nothing,
  ),
  setLineSpeakers: put(
    '/sessions/{sessionId}/line-speakers',
    (sessionId: string, body: LineSpeakersChange) => ({ path: { sessionId }, body }),
    whole<ChangedLines>,
  ),
  listSpeakerNaming: get(
    '/sessions/speaker-naming',
    () => ({}),
    (answer: { sessions: NamingRecording[] }) => answer.sessions,
  ),
  listPersonSessions: get(
    '/sessions/persons/{personId}',
    (personId: string, after?: string) => ({ path: { personId }, query: given({ after }) }),
    whole<PersonSessionPage>,
  ),
};
