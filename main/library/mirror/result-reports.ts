/** Tells core usage of the results that reach this computer. Whatever goes wrong with that, they are stored. */
import type { ResultDeliveryIntent, ResultIdentity } from '../../account/core-usage/result-deliveries.ts';
import { assertCurrent, type LibraryScope, orNothing } from './scope.ts';

export interface ResultReports {
  received: (results: readonly ResultIdentity[]) => void;
  /** `save` stores the results in one write with the intents that say so. */
  saving: <Saved>(
    results: readonly ResultIdentity[],
    save: (intents: ResultDeliveryIntent[]) => Saved,
  ) => Saved;
}

export async function resultReports(scope: LibraryScope): Promise<ResultReports> {
  const observer = await orNothing(scope.deps.resultDelivery(scope.generation));
  assertCurrent(scope);

  function intentsOf(results: readonly ResultIdentity[]): ResultDeliveryIntent[] {
    try {
      return observer?.intents(results, scope.store) ?? [];
    } catch {
      return [];
    }
  }

  return {
    received(results) {
      if (results.length > 0) observer?.received(results);
    },
    saving(results, save) {
      if (results.length === 0) return save([]);
      const saved = save(intentsOf(results));
      observer?.committed(scope.store);
      return saved;
    },
  };
}
