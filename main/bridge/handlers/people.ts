import { present, recordOf } from '../../base/values/stored-values.ts';
import type { PersonPatch } from '../../library/people/person.ts';
import {
  type LineSpeakersChange,
  SPEAKER_ENTRIES,
  type SpeakerEntry,
} from '../../library/people/speakers.ts';
import {
  boundedString,
  changeOf,
  flag,
  list,
  oneOf,
  optional,
  orNull,
  record,
  trimmed,
  uuid,
  wholeNumber,
} from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import { MAX_LINES, MAX_NAME, MAX_PERSON_NOTES } from '../limits.ts';
import { byContent, changesOf } from '../list-changes.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type People = typeof IpcInvoke.people;
type Operations = ServiceOf<People>;

export interface PeopleService
  extends Omit<Operations, 'create' | 'update' | 'delete' | 'sessions' | 'namingChanges'> {
  createPerson: Operations['create'];
  updatePerson: Operations['update'];
  deletePerson: Operations['delete'];
  personSessions: Operations['sessions'];
}

export interface PeopleDeps {
  people: PeopleService;
}

export function peopleHandlers({ people }: PeopleDeps): Handlers<People> {
  return {
    list: handle(() => people.list()),
    create: handle((name) => people.createPerson(personName(name))),
    ensureSelf: handle((name) =>
      people.ensureSelf(optional(name, (given) => boundedString(given, MAX_NAME, 'name'))),
    ),
    update: handle((id, change) => people.updatePerson(uuid(id), personPatch(change))),
    delete: handle((id) => people.deletePerson(uuid(id))),
    confirmRelationship: handle((id, given) => {
      const accept = flag(given, 'answer');
      return people.confirmRelationship(uuid(id), accept);
    }),
    sessions: handle((id, after) =>
      people.personSessions(
        uuid(id),
        optional(after, (cursor) => boundedString(cursor, 256, 'cursor')),
      ),
    ),
    sessionSpeakers: handle((sessionId) => people.sessionSpeakers(uuid(sessionId))),
    labelSpeaker: handle((sessionId, speakerNo, personId, entry) =>
      people.labelSpeaker(uuid(sessionId), speakerNumber(speakerNo), uuid(personId), speakerEntry(entry)),
    ),
    undoLabel: handle((sessionId, labelId) =>
      people.undoLabel(uuid(sessionId), boundedString(labelId, 128, 'label')),
    ),
    resolveSuggestion: handle((sessionId, suggestionId, action) =>
      people.resolveSuggestion(
        uuid(sessionId),
        boundedString(suggestionId, 128, 'suggestion'),
        oneOf(action, ['confirm', 'reject'], 'answer'),
      ),
    ),
    setLineSpeakers: handle((sessionId, change) =>
      people.setLineSpeakers(uuid(sessionId), lineSpeakersChange(change)),
    ),
    naming: handle(() => people.naming()),
    namingChanges: changesOf(() => people.naming(), byContent),
  };
}

function personName(value: unknown): string {
  return boundedString(trimmed(value), MAX_NAME, 'name');
}

function personPatch(value: unknown): PersonPatch {
  const text = (most: number, name: string) => orNull((given) => boundedString(trimmed(given), most, name));
  return changeOf<PersonPatch>(
    value,
    {
      displayName: personName,
      notes: text(MAX_PERSON_NOTES, 'notes'),
      organization: text(MAX_NAME, 'organization'),
      relationship: text(MAX_NAME, 'relationship'),
      blocked: (blocked) => flag(blocked, 'change'),
    },
    'change',
  );
}

function speakerNumber(value: unknown): number {
  return wholeNumber(value, 1, 'speaker');
}

function speakerEntry(value: unknown): SpeakerEntry | undefined {
  return optional(value, (entry) => oneOf(entry, SPEAKER_ENTRIES, 'entry'));
}

/** The two forms are told apart by whether there is a field `lines`, whatever it holds. */
function lineSpeakersChange(value: unknown): LineSpeakersChange {
  const change = record(value, 'change');
  if ('lines' in change) {
    const lines = list(change.lines, { least: 1, most: MAX_LINES }, 'lines', (entry) => {
      const { eventId, speakerNo } = recordOf(entry);
      return { eventId: eventIdOf(eventId), speakerNo: orNull(speakerNumber)(speakerNo) };
    });
    return { lines };
  }
  const eventIds = list(change.eventIds, { least: 1, most: MAX_LINES }, 'lines', eventIdOf);
  const personId = uuid(change.personId);
  return present<LineSpeakersChange>({ eventIds, personId, entry: speakerEntry(change.entry) });
}

function eventIdOf(value: unknown): string {
  return boundedString(value, 128, 'line');
}
