import {
  flagOf,
  integerOf,
  oneOf,
  present,
  recordOf,
  type StoredRecord,
  spokenText,
  trimmedText,
} from '../../base/values/stored-values.ts';

/** What is known of who does a to-do: heard, guessed, found out, and chosen by the user. */
export interface OwnerInfo {
  evidence?: {
    basis: 'self' | 'speaker' | 'named' | 'group' | 'unclear';
    doerName?: string;
    doerSpeakerNo?: number;
  };
  /** The user's own word on it. */
  override?: {
    kind: 'me' | 'person' | 'speaker' | 'name';
    speakerNo?: number;
    name?: string;
    /** The to-do stays listed although somebody else does it. */
    tracked?: true;
  };
  doer?: { personId: string; displayName: string; isSelf: boolean };
  guess?: { displayName: string; isSelf: boolean; source: GuessSource; personId?: string };
}

export type GuessSource = 'voice' | 'mention' | 'inferred';

/** Characters of a name that the user types for whoever does it. */
export const MAX_DOER_NAME = 80;

export type OwnerChoice =
  | { kind: 'me' }
  /** Takes an earlier choice back. */
  | { kind: 'clear' }
  | { kind: 'person'; personId: string; displayName?: string }
  | { kind: 'speaker'; speakerNo: number }
  | { kind: 'name'; name: string };

/** Who does a to-do; none for a row that says nothing of it. */
export function ownerInfoOf(row: StoredRecord): OwnerInfo | undefined {
  const metadata = recordOf(row.metadata);
  const evidence = evidenceOf(recordOf(metadata.owner));
  const override = overrideOf(recordOf(metadata.owner_override));
  const doer = doerOf(recordOf(row.ownerDoer));
  const guess = guessOf(recordOf(row.ownerGuess));
  return (evidence ?? override ?? doer ?? guess) && present({ evidence, override, doer, guess });
}

function evidenceOf(stored: StoredRecord): OwnerInfo['evidence'] {
  const basis = oneOf(['self', 'speaker', 'named', 'group', 'unclear'], stored.basis);
  return (
    basis &&
    present({
      basis,
      doerName: trimmedText(stored.doer_name),
      doerSpeakerNo: integerOf(stored.doer_speaker_no),
    })
  );
}

function overrideOf(stored: StoredRecord): OwnerInfo['override'] {
  const kind = oneOf(['me', 'person', 'speaker', 'name'], stored.kind);
  return (
    kind &&
    present({
      kind,
      speakerNo: integerOf(stored.speaker_no),
      name: trimmedText(stored.name),
      tracked: flagOf(stored.tracked),
    })
  );
}

function doerOf(stored: StoredRecord): OwnerInfo['doer'] {
  const personId = spokenText(stored.personId);
  const displayName = spokenText(stored.displayName);
  return personId && displayName ? { personId, displayName, isSelf: stored.isSelf === true } : undefined;
}

function guessOf(stored: StoredRecord): OwnerInfo['guess'] {
  const displayName = spokenText(stored.displayName);
  const source = oneOf(['voice', 'mention', 'inferred'], stored.source);
  if (!displayName || !source) return undefined;
  return present({
    displayName,
    isSelf: stored.isSelf === true,
    source,
    personId: spokenText(stored.personId),
  });
}

/** The fields to lay over a row while the user's choice travels to the back end. */
export function ownerOverlay(
  row: StoredRecord,
  choice: OwnerChoice,
): { metadata: StoredRecord; ownerDoer?: OwnerInfo['doer'] | null } {
  const { owner_override: _earlier, ...metadata } = recordOf(row.metadata);
  const overridden = (override: StoredRecord) => ({ ...metadata, owner_override: override });
  switch (choice.kind) {
    case 'clear':
      return { metadata };
    case 'me':
      return { metadata: overridden({ kind: 'me' }) };
    case 'name':
      return { metadata: overridden({ kind: 'name', name: choice.name }) };
    case 'speaker':
      return { metadata: overridden({ kind: 'speaker', speaker_no: choice.speakerNo }), ownerDoer: null };
    case 'person': {
      const { personId } = choice;
      const current = doerOf(recordOf(row.ownerDoer));
      const displayName = choice.displayName || (current?.personId === personId ? current.displayName : '');
      return {
        metadata: overridden({ kind: 'person', person_id: personId }),
        ownerDoer: displayName ? { personId, displayName, isSelf: false } : null,
      };
    }
  }
}
