import type { Person, PersonPatch, PersonSessionsPage } from '../../library/people/person.ts';
import type {
  LineSpeakers,
  LineSpeakersChange,
  NamingRecording,
  SessionSpeakers,
  SpeakerEntry,
} from '../../library/people/speakers.ts';
import type { PackedChanges } from '../rows-crossing.ts';
import { request } from './operation.ts';

export const people = {
  list: request<() => Person[]>(0),
  create: request<(name: string) => Person>(1),
  /** The user's own person, made when there is none. */
  ensureSelf: request<(name?: string) => Person>(1),
  update: request<(personId: string, change: PersonPatch) => Person>(2),
  delete: request<(personId: string) => void>(1),
  confirmRelationship: request<(personId: string, accept: boolean) => Person>(2),
  sessions: request<(personId: string, after?: string) => PersonSessionsPage>(2),
  sessionSpeakers: request<(sessionId: string) => SessionSpeakers>(1),
  /** Answers the label's id, by which it can be taken back. */
  labelSpeaker:
    request<(sessionId: string, speakerNo: number, personId: string, entry?: SpeakerEntry) => string>(4),
  undoLabel: request<(sessionId: string, labelId: string) => void>(2),
  resolveSuggestion:
    request<(sessionId: string, suggestionId: string, action: 'confirm' | 'reject') => void>(3),
  setLineSpeakers: request<(sessionId: string, change: LineSpeakersChange) => LineSpeakers>(2),
  naming: request<() => NamingRecording[]>(0),
  /** The same, as far as it differs from the edition that the page has. */
  namingChanges: request<(edition?: number) => PackedChanges<NamingRecording>>(1),
};
