/** The account's people, and who speaks in its recordings. Nothing is kept here: every read asks the back end. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { PersonChange } from '../../account/back-end/persons.ts';
import { unlessNotFound } from '../../account/back-end/quarro-api-error.ts';
import type { SpeakerIdentityRecord, SpeakerSuggestionRecord } from '../../account/back-end/speakers.ts';
import { filledText, oneOf, present } from '../../base/values/stored-values.ts';
import type { Library } from '../library.ts';
import type { LibraryChange } from '../library-change.ts';
import { announced, createWriteChain } from '../settings/write-chain.ts';
import type { Person, PersonPatch, PersonSessionsPage } from './person.ts';
import type {
  LineSpeakers,
  LineSpeakersChange,
  NamingRecording,
  SessionSpeakers,
  SpeakerEntry,
  SpeakerIdentity,
  SpeakerSuggestion,
} from './speakers.ts';
import { toPerson } from './to-person.ts';

export interface PeopleDeps {
  api: QuarroApi;
  library: Pick<Library, 'applyLineMetadata'>;
  generation: () => number;
  onChange: (change: LibraryChange) => void;
}

export type People = ReturnType<typeof createPeople>;

export function createPeople({ api, library, generation, onChange }: PeopleDeps) {
  /** The newest of somebody's notes must land last, also when a page that goes sends them all at once. */
  const chained = createWriteChain(api, generation, () => onChange({ kind: 'people' }));
  const told = <Answer>(write: Promise<Answer>, sessionId?: string) =>
    announced(write, () => onChange(present<LibraryChange>({ kind: 'people', sessionId })));

  async function setLineSpeakers(sessionId: string, change: LineSpeakersChange): Promise<LineSpeakers> {
    const { speakerNo, lines } = await api.setLineSpeakers(sessionId, change);
    await library.applyLineMetadata(sessionId, lines);
    return { speakerNo, lines: lines.map(({ eventId, speakerNo }) => ({ eventId, speakerNo })) };
  }

  return {
    list: async (): Promise<Person[]> =>
      (await api.listPersons()).filter(({ mergedIntoPersonId }) => !mergedIntoPersonId).map(toPerson),
    createPerson: (displayName: string) => told(api.createPerson({ displayName })).then(toPerson),
    ensureSelf: (displayName?: string) => told(api.ensureSelfPerson(displayName)).then(toPerson),
    updatePerson: (personId: string, patch: PersonPatch) =>
      chained(() => api.patchPerson(personId, changeOf(patch))).then(toPerson),
    deletePerson: (personId: string) => told(api.deletePerson(personId).catch(unlessNotFound)),
    confirmRelationship: (personId: string, accept: boolean) =>
      told(api.confirmRelationship(personId, accept)).then(toPerson),

    async personSessions(personId: string, after?: string): Promise<PersonSessionsPage> {
      const { sessions, nextCursor, total } = await api.listPersonSessions(personId, after);
      return present({
        sessions: sessions.map(({ id, title, createTime, durationMillis }) =>
          present({ id, title, createdAt: createTime, durationMillis: durationMillis || undefined }),
        ),
        nextCursor: filledText(nextCursor),
        total,
      });
    },

    async sessionSpeakers(sessionId: string): Promise<SessionSpeakers> {
      const [identities, suggestions] = await Promise.all([
        api.listSpeakerIdentities(sessionId),
        api.listSpeakerSuggestions(sessionId),
      ]);
      return { identities: identities.flatMap(ifConfirmed), suggestions: suggestions.map(toSuggestion) };
    },

    /** Answers the label's id, with which it can be undone. */
    async labelSpeaker(sessionId: string, speakerNo: number, personId: string, entry?: SpeakerEntry) {
      const label = api.labelSpeaker(sessionId, present({ speakerNo, personId, entry }));
      return (await told(label, sessionId)).labelId;
    },
    undoLabel: (sessionId: string, labelId: string) =>
      told(api.undoSpeakerLabel(sessionId, labelId), sessionId),
    resolveSuggestion: (sessionId: string, identityId: string, action: 'confirm' | 'reject') =>
      told(api.resolveSpeakerIdentity(sessionId, identityId, action), sessionId),
    setLineSpeakers: (sessionId: string, change: LineSpeakersChange) =>
      told(setLineSpeakers(sessionId, change), sessionId),

    naming: async (): Promise<NamingRecording[]> =>
      (await api.listSpeakerNaming()).map((recording) => ({
        ...recording,
        unnamedSpeakers: recording.unnamedSpeakers.map(({ speakerNo, suggestion }) =>
          suggestion ? { speakerNo, suggestion } : { speakerNo },
        ),
      })),
  };
}

function changeOf({ organization, relationship, ...change }: PersonPatch): PersonChange {
  const metadata = present({ organization, relationship });
  return Object.keys(metadata).length > 0 ? { ...change, metadata } : change;
}

function ifConfirmed(identity: SpeakerIdentityRecord): SpeakerIdentity[] {
  const { id, speakerNo, personId, displayName, source } = identity;
  const status = oneOf(['confirmed', 'auto_confirmed'], identity.status);
  return status ? [{ id, speakerNo, personId, displayName, status, source }] : [];
}

function toSuggestion(suggestion: SpeakerSuggestionRecord): SpeakerSuggestion {
  const { id, speakerNo, personId, displayName, nameHint, source, reason } = suggestion;
  return present({
    id,
    speakerNo,
    personId: filledText(personId),
    name: filledText(displayName) ?? filledText(nameHint),
    source,
    reason: filledText(reason),
  });
}
