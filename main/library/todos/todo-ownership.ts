/** Who does a to-do, from what was said, what was found out, and what the user chose. */
import type { Person } from '../people/person.ts';
import type { GuessSource, OwnerInfo } from './todo-owner.ts';

export interface Doer {
  name?: string;
  personId?: string;
  speakerNo?: number;
}

export type Ownership =
  | { kind: 'mine' | 'shared'; doer?: undefined }
  | { kind: 'others'; doer: Doer }
  | { kind: 'unclear'; doer?: Doer };

/** Whether a guess of that source may be shown. */
export type GuessRule = (source: GuessSource) => boolean;

const MINE: Ownership = { kind: 'mine' };

export function resolveOwnership(
  info: OwnerInfo | undefined,
  people: readonly Person[],
  showsGuess: GuessRule = () => false,
): Ownership {
  const { override, evidence, doer, guess } = info ?? {};
  if (override) return byChoice(override, doer);
  if (!evidence) return MINE;
  const spoken = evidence.doerName === undefined ? undefined : { name: evidence.doerName };
  switch (evidence.basis) {
    case 'self':
      return MINE;
    case 'group':
      return { kind: 'shared' };
    case 'unclear':
      if (doer?.isSelf) return MINE;
      return { kind: 'unclear', doer: doer ? { name: doer.displayName, personId: doer.personId } : spoken };
    case 'speaker': {
      if (doer) return namedAfter(doer);
      const shown = guess && !guess.isSelf && showsGuess(guess.source);
      return {
        kind: 'unclear',
        doer: shown ? { name: guess.displayName, personId: guess.personId } : spoken,
      };
    }
    case 'named': {
      if (!spoken) return { kind: 'unclear' };
      const person = people.find((each) => isCalled(each, spoken.name));
      return person ? namedAfter({ ...person, personId: person.id }) : { kind: 'others', doer: spoken };
    }
  }
}

function byChoice(override: NonNullable<OwnerInfo['override']>, doer: OwnerInfo['doer']): Ownership {
  const { kind, speakerNo, name } = override;
  if (kind === 'name' && name !== undefined) return { kind: 'others', doer: { name } };
  if (kind === 'person' && doer) return namedAfter(doer);
  if (kind === 'speaker' && speakerNo !== undefined)
    return doer ? namedAfter(doer) : { kind: 'others', doer: { speakerNo } };
  return MINE;
}

function namedAfter({ isSelf, displayName, personId }: NonNullable<OwnerInfo['doer']>): Ownership {
  return isSelf ? MINE : { kind: 'others', doer: { name: displayName, personId } };
}

function isCalled({ displayName, metadata }: Person, name: string): boolean {
  const plain = (text: string) => text.trim().toLowerCase();
  return [displayName, ...(metadata?.aliases ?? [])].some((each) => plain(each) === plain(name));
}

/** Who does a to-do, without what only follows from how the speakers of a recording were named. */
export function withoutSpeakerLabels(info: OwnerInfo | undefined): OwnerInfo | undefined {
  if (!info) return undefined;
  const { evidence, override, doer } = info;
  const wasPicked = override?.kind === 'person' || override?.kind === 'speaker';
  return { evidence, override, doer: wasPicked ? doer : undefined };
}
