import {
  lineSpeakersChange,
  personName,
  personPatch,
  speakerEntry,
  speakerNumber,
} from '../checks/people.ts';
import { boundedString, flag, oneOf, optional, uuid } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import { MAX_NAME } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type People = typeof IpcInvoke.people;
type Operations = ServiceOf<People>;

export interface PeopleService extends Omit<Operations, 'create' | 'update' | 'delete' | 'sessions'> {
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
  };
}
