/** Who does a to-do, in words. */
import type { Person } from '../../../main/library/people/person.ts';
import type { OwnerChoice, OwnerInfo } from '../../../main/library/todos/todo-owner.ts';
import type { Doer } from '../../../main/library/todos/todo-ownership.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { resolveOwnership } from '../../kit/todos/ownership.ts';
import { t } from '../../kit/translator.ts';

export function doerName({ name, speakerNo }: Doer): string {
  return name ?? t('speakers.speaker', { number: speakerNo });
}

/** Who does a to-do, in a row of the list: only what the user wouldn't take for granted. */
export function ownerWord(
  info: OwnerInfo | undefined,
  people: readonly Person[],
  layer: ContextLayer,
): string | undefined {
  if (!layer.phase1) return undefined;
  const { kind, doer } = resolveOwnership(info, people, layer);
  if (!doer) return undefined;
  const name = doerName(doer);
  return kind === 'others' ? t('todos.owner.waiting-on', { name }) : t('todos.owner.maybe', { name });
}

/** Who does a to-do, in the inspector. */
export function ownerValue(
  info: OwnerInfo | undefined,
  people: readonly Person[],
  layer: ContextLayer,
): { text: string; isGuess: boolean } {
  const { kind, doer } = resolveOwnership(info, people, layer);
  if (!doer) return { text: t('todos.owner.me'), isGuess: false };
  const name = doerName(doer);
  return kind === 'others'
    ? { text: name, isGuess: false }
    : { text: t('todos.owner.guess', { name }), isGuess: true };
}

/** What a to-do that doesn't exist yet says of the doer that was chosen for it. */
export function ownerInfoOf(choice: OwnerChoice | undefined): OwnerInfo | undefined {
  switch (choice?.kind) {
    case 'me':
      return { override: { kind: 'me' } };
    case 'name':
      return { override: { kind: 'name', name: choice.name } };
    case 'speaker':
      return { override: { kind: 'speaker', speakerNo: choice.speakerNo } };
    case 'person': {
      const { personId, displayName } = choice;
      return displayName
        ? { override: { kind: 'person' }, doer: { personId, displayName, isSelf: false } }
        : undefined;
    }
    default:
      return undefined;
  }
}
