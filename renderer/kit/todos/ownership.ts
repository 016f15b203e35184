import type { Person } from '../../../main/library/person.ts';
import type { OwnerInfo } from '../../../main/library/todo-owner.ts';
import { type Ownership, resolveOwnership as resolveByRule } from '../../../main/library/todo-ownership.ts';
import type { ContextLayer } from '../status/context-layer.ts';

/** Who does a to-do, as far as the pages may say so. How somebody sounds never names a doer. */
export function resolveOwnership(
  info: OwnerInfo | undefined,
  people: readonly Person[],
  { phase2 }: Pick<ContextLayer, 'phase2'>,
): Ownership {
  return resolveByRule(info, people, (source) => phase2 && source !== 'voice');
}
