import { PROPOSALS, useExperiments } from './experiments.ts';

export function useProposalsOn(): boolean {
  return useExperiments().flags[PROPOSALS] === true;
}
