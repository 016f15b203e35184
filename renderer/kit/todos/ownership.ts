import type { Person } from '../../../main/library/people/person.ts';
import type { OwnerInfo } from '../../../main/library/todos/todo-owner.ts';
import {
  type Ownership,
  resolveOwnership as resolveByRule,
} from '../../../main/library/todos/todo-ownership.ts';
import type { ContextLayer } from '../status/context-layer.ts';

/** Who does a to-do, as far as the pages may say so. How somebody sounds never names a doer. */
export function resolveOwnership(
  info: OwnerInfo | undefined,
  people: readonly Person[],
  { phase2 }: Pick<ContextLayer, 'phase2'>,
): Ownership {
  return resolveByRule(info, people, (source) => phase2 && source !== 'voice');
}
