/*
 * Turns what a page sends about people into checked values: changes to a person, who spoke which
 * lines, and tasks to share with someone. Each exported check takes an unknown value and either
 * gives it in the expected shape or throws through the helpers in `values.ts`. Nothing is stored
 * here and the checks share no state, so they can run in any order. Larger shapes are put together
 * from smaller checks, and a single bad field refuses the whole value.
 */
import { isRecord, present, recordOf } from '../../conversation/values/stored-values.ts';
import type { ShareDraft } from '../../library/contact.ts';
import type { PersonPatch } from '../../library/person.ts';
import { type LineSpeakersChange, SPEAKER_ENTRIES, type SpeakerEntry } from '../../library/speakers.ts';
import { PRIORITIES } from '../../library/todo.ts';
import { MAX_LINES, MAX_NAME, MAX_PERSON_NOTES, MAX_SHARE_CONTEXT } from '../limits.ts';
import {
  boundedString,
  changeOf,
  flag,
  list,
  oneOf,
  optional,
  orNull,
  record,
  shortText,
  trimmed,
  uuid,
  wholeNumber,
} from './values.ts';

export function personName(value: unknown): string {
  return boundedString(trimmed(value), MAX_NAME, 'name');
}

export function personPatch(value: unknown): PersonPatch {
  // Null passes as it is, while text is trimmed and must not end up empty: '' and '  ' are refused
  // where null is accepted.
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

export function speakerNumber(value: unknown): number {
  return wholeNumber(value, 1, 'speaker');
}

export function speakerEntry(value: unknown): SpeakerEntry | undefined {
  return optional(value, (entry) => oneOf(entry, SPEAKER_ENTRIES, 'entry'));
}

/** The two forms are told apart by whether there is a field `lines`, whatever it holds. */
export function lineSpeakersChange(value: unknown): LineSpeakersChange {
  const change = record(value, 'change');
  if ('lines' in change) {
    const lines = list(change.lines, { least: 1, most: MAX_LINES }, 'lines', (entry) => {
      const { eventId, speakerNo } = recordOf(entry);
      // Null is a valid `speakerNo`, but leaving it out fails: each line has to say which it
      // means.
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

export function shareDraft(value: unknown): ShareDraft {
  const draft = record(value, 'task');
  const todo = optional(draft.todo, sharedTodo);
  const context = optional(draft.context, (text) => shortText(text, MAX_SHARE_CONTEXT, 'context'));
  const sourceSessionId = optional(draft.sourceSessionId, uuid);
  const sourceSessionTitle = optional(draft.sourceSessionTitle, taskTitle);
  const sourceTodoId = optional(draft.sourceTodoId, uuid);
  return present<ShareDraft>({
    recipientPersonId: uuid(draft.recipientPersonId),
    title: taskTitle(draft.title),
    message: boundedString(draft.message, MAX_SHARE_CONTEXT, 'message'),
    context,
    sourceSessionId,
    sourceSessionTitle,
    sourceTodoId,
    todo,
    idempotencyKey: boundedString(draft.idempotencyKey, 128, 'key'),
  });
}

function taskTitle(value: unknown): string {
  return boundedString(value, MAX_NAME, 'title');
}

function sharedTodo(value: unknown): ShareDraft['todo'] {
  const { due, priority } = isRecord(value) ? value : {};
  return present({
    due: optional(due, (text) => boundedString(text, 64, 'due date')),
    priority: optional(priority, (given) => oneOf(given, PRIORITIES, 'priority')),
  });
}
