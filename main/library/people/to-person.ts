import type { PersonRecord } from '../../account/back-end/persons.ts';
import { filledText, present } from '../../base/values/stored-values.ts';
import type { Person } from './person.ts';

export function toPerson(record: PersonRecord): Person {
  const { id, displayName, isSelf, blocked, metadata } = record;
  return present<Person>({
    id,
    displayName,
    isSelf,
    blocked,
    emails: record.emails ?? [],
    phones: record.phones ?? [],
    notes: filledText(record.notes),
    organization: filledText(metadata?.organization),
    relationship: filledText(metadata?.relationship),
    relationshipSuggestion: filledText(metadata?.relationshipSuggestion?.value),
    linkedUserId: filledText(record.linkedUserId),
    voiceSamples: record.voiceSampleCount ?? 0,
  });
}
