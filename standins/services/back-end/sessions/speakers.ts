/** Who speaks in recordings. A transcript numbers its speakers; the user says who each of them is. */
import { randomUUID } from 'node:crypto';
import type {
  SpeakerIdentityRecord,
  SpeakerSuggestionRecord,
} from '../../../../main/account/back-end/speakers.ts';
import { recordOf } from '../../../../main/base/values/stored-values.ts';
import type { SessionEvent } from '../../../../main/conversation/events/session-event.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { rowWith } from '../rows.ts';
import { changeEvent, eventsOf, isTranscribed } from './events.ts';
import { type StoredSession, sessionOf } from './sessions.ts';

export interface Speakers {
  identities: SpeakerIdentityRecord[];
  suggestions: SpeakerSuggestionRecord[];
  /** What a label replaced, so that it can be taken back. */
  labels: Record<string, { speakerNo: number; before: SpeakerIdentityRecord | null }>;
}

/** Numbers from here on belong to people to whom the user moved single lines. */
const FIRST_MOVED_NUMBER = 1000;
const PERSON_PAGE = 20;

export const speakersRoutes = {
  'GET /sessions/{sessionId}/speaker-identities': (call) => ({
    identities: speakersOf(call, call.path.sessionId).identities,
  }),
  'POST /sessions/{sessionId}/speaker-identities': (call) => {
    const { sessionId } = call.path;
    const { speakerNo, personId } = call.body;
    const speakers = speakersOf(call, sessionId);
    const before = speakers.identities.find((identity) => identity.speakerNo === speakerNo) ?? null;
    identify(call, sessionId, speakerNo, personId);
    const labelId = randomUUID();
    speakers.labels[labelId] = { speakerNo, before };
    return { labelId };
  },
  'POST /sessions/{sessionId}/speaker-labels/{labelId}/undo': (call) => {
    const speakers = speakersOf(call, call.path.sessionId);
    const label = speakers.labels[call.path.labelId];
    if (!label) throw new Refusal(404, 'label_not_found');
    const others = speakers.identities.filter(({ speakerNo }) => speakerNo !== label.speakerNo);
    speakers.identities = label.before ? [...others, label.before] : others;
    delete speakers.labels[call.path.labelId];
  },

  'GET /sessions/{sessionId}/speaker-suggestions': (call) => ({
    suggestions: speakersOf(call, call.path.sessionId).suggestions,
  }),
  /** Confirms or turns down a guess, or an identity that was found by itself. */
  'POST /sessions/{sessionId}/speaker-identities/{identityId}/resolve': (call) => {
    const { sessionId, identityId } = call.path;
    const speakers = speakersOf(call, sessionId);
    const guess = rowWith<SpeakerSuggestionRecord>(
      [...speakers.suggestions, ...speakers.identities],
      identityId,
    );
    speakers.suggestions = speakers.suggestions.filter(({ id }) => id !== identityId);
    speakers.identities = speakers.identities.filter(({ id }) => id !== identityId);
    if (call.body.action === 'confirm' && guess.personId) {
      identify(call, sessionId, guess.speakerNo, guess.personId);
    }
  },

  'PUT /sessions/{sessionId}/line-speakers': (call) => {
    const { sessionId } = call.path;
    const { body, person } = call;
    const speakerNo = 'personId' in body ? numberOfPerson(call, sessionId, body.personId) : null;
    const lines = 'lines' in body ? body.lines : body.eventIds.map((eventId) => ({ eventId, speakerNo }));
    return {
      speakerNo,
      lines: lines.map((line) => {
        const { customMetadata = {} } = rowWith(eventsOf(call, sessionId), line.eventId);
        const speakerCorrections = {
          ...recordOf(customMetadata.speakerCorrections),
          [person.id]: line.speakerNo ?? undefined,
        };
        const changed = { ...customMetadata, speakerCorrections };
        const { updateTime = '' } = changeEvent(call, sessionId, line.eventId, { customMetadata: changed });
        return { ...line, customMetadata: changed, eventUpdateTime: updateTime };
      }),
    };
  },

  'GET /sessions/speaker-naming': (call) => ({
    sessions: call.account.sessions.flatMap((session) => unnamedIn(call, session)),
  }),

  'GET /sessions/persons/{personId}': ({ account, path, query }) => {
    const spoken = account.sessions
      .filter(({ id }) => account.speakers[id]?.identities.some(({ personId }) => personId === path.personId))
      .sort((one, other) => Date.parse(other.createTime) - Date.parse(one.createTime));
    const from = Number(query.after ?? 0);
    const until = from + PERSON_PAGE;
    return {
      sessions: spoken.slice(from, until).map(({ id, title, createTime, state }) => ({
        id,
        title,
        createTime,
        durationMillis: Object.values(state.audioProfiles ?? {})[0]?.durationMillis,
      })),
      total: spoken.length,
      ...(until < spoken.length && { nextCursor: String(until) }),
    };
  },
} satisfies Partial<Routes>;

function speakersOf(asked: Asked, sessionId: string): Speakers {
  sessionOf(asked, sessionId);
  asked.account.speakers[sessionId] ??= { identities: [], suggestions: [], labels: {} };
  return asked.account.speakers[sessionId];
}

function identify(asked: Asked, sessionId: string, speakerNo: number, personId: string): void {
  const speakers = speakersOf(asked, sessionId);
  const { displayName } = rowWith(asked.account.persons, personId, 'person_not_found');
  speakers.suggestions = speakers.suggestions.filter((guess) => guess.speakerNo !== speakerNo);
  speakers.identities = [
    ...speakers.identities.filter((identity) => identity.speakerNo !== speakerNo),
    { id: randomUUID(), speakerNo, personId, displayName, status: 'confirmed', source: 'user' },
  ];
  asked.stamp();
}

function numberOfPerson(asked: Asked, sessionId: string, personId: string): number {
  const { identities } = speakersOf(asked, sessionId);
  const known = identities.find((identity) => identity.personId === personId);
  if (known) return known.speakerNo;
  const speakerNo = Math.max(FIRST_MOVED_NUMBER - 1, ...identities.map((identity) => identity.speakerNo)) + 1;
  identify(asked, sessionId, speakerNo, personId);
  return speakerNo;
}

function speakerNumbers(events: readonly SessionEvent[]): number[] {
  const numbers = events
    .filter(isTranscribed)
    .flatMap(({ author }) => /^Speaker (\d+)$/.exec(author)?.[1] ?? [])
    .map(Number);
  return [...new Set(numbers)].sort((one, other) => one - other);
}

function unnamedIn(asked: Asked, { id, title, createTime }: StoredSession) {
  const events = eventsOf(asked, id);
  const numbers = speakerNumbers(events);
  const { identities, suggestions } = speakersOf(asked, id);
  const unnamed = numbers.filter((number) => !identities.some(({ speakerNo }) => speakerNo === number));
  if (unnamed.length === 0) return [];
  const persons = asked.account.persons;
  const isSelf = (personId: string | undefined) =>
    persons.find((person) => person.id === personId)?.isSelf === true;
  return [
    {
      sessionId: id,
      title,
      createdAt: createTime,
      transcriptUpdatedAt: events.at(-1)?.updateTime ?? createTime,
      speakerCount: numbers.length,
      selfIdentified: identities.some(({ personId }) => isSelf(personId)),
      unnamedSpeakers: unnamed.map((speakerNo) => {
        const guess = suggestions.find((each) => each.speakerNo === speakerNo);
        const name = guess?.displayName ?? guess?.nameHint;
        return {
          speakerNo,
          ...(guess &&
            name && { suggestion: { name, isSelf: isSelf(guess.personId), source: guess.source } }),
        };
      }),
    },
  ];
}
