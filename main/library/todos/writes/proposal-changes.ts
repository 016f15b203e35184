/** The work that was proposed for to-dos. The back end decides, and a pull shows what came of it. */
import { t } from '../../../../catalogs/app-language.ts';
import { isStatus } from '../../../account/back-end/quarro-api-error.ts';
import { textsOf } from '../../../base/values/stored-values.ts';
import { LibraryError } from '../../library-error.ts';
import { syncSoon } from '../../mirror/list-sync.ts';
import type { LibraryScope } from '../../mirror/scope.ts';
import { announced } from '../../settings/write-chain.ts';
import type { ProposalEdit, ProposalRow, ProposalsStarted } from '../todo-proposals.ts';
import { explainPlanRefusal } from './hand-over.ts';

export async function startProposals(scope: LibraryScope, rows: ProposalRow[]): Promise<ProposalsStarted> {
  const starting = scope.deps.api.startProposals({ rows, via: 'tap', thread: 'direct' });
  return announced(starting, () => {
    syncSoon(scope, 'todos');
    syncSoon(scope, 'sessions');
  }).catch(explainPlanRefusal);
}

export async function editProposal(
  scope: LibraryScope,
  todoId: string,
  rev: number,
  edit: ProposalEdit,
): Promise<number> {
  const { proposal } = await scope.deps.api
    .editProposal(todoId, { rev, edit })
    .catch(explainEditRefusal)
    // Most of all after a refusal: another device has changed it, and the user is to see how.
    .finally(() => syncSoon(scope, 'todos'));
  return proposal.rev;
}

function explainEditRefusal(failure: unknown): never {
  if (!isStatus(failure, 409)) throw failure;
  const defaultValue = t('proposals.refused.failed');
  throw new LibraryError(t(`proposals.edit-refused.${failure.code}`, { defaultValue }));
}

export async function dismissProposals(
  scope: LibraryScope,
  cardEventId: string,
  proposalIds?: string[],
): Promise<string[]> {
  const dismissing = scope.deps.api.dismissProposals({ cardEventId, proposalIds });
  const { dismissed } = await announced(dismissing, () => syncSoon(scope, 'todos'));
  return textsOf(dismissed);
}
