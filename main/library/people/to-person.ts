import type { PersonRecord } from '../../account/back-end/persons.ts';
import { filledText, present, textsOf, unlessEmpty } from '../../base/values/stored-values.ts';
import type { Person } from './person.ts';

export function toPerson(record: PersonRecord): Person {
  const { id, displayName, isSelf, blocked, metadata } = record;
  const aliases = unlessEmpty(textsOf(metadata?.aliases));
  return present<Person>({
    id,
    displayName,
    isSelf,
    blocked,
    emails: record.emails ?? [],
    phones: record.phones ?? [],
    metadata: aliases && { aliases },
    notes: filledText(record.notes),
    organization: filledText(metadata?.organization),
    relationship: filledText(metadata?.relationship),
    relationshipSuggestion: filledText(metadata?.relationshipSuggestion?.value),
    linkedUserId: filledText(record.linkedUserId),
    voiceSamples: record.voiceSampleCount ?? 0,
  });
}
