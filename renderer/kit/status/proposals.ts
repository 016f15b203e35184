import { PROPOSALS } from '../../../main/account/feature-flags.ts';
import { useExperiments } from './experiments.ts';

export function useProposalsOn(): boolean {
  return useExperiments().flags[PROPOSALS] === true;
}
