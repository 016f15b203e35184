import { useMemo } from 'react';
import {
  CONTEXT_LAYER,
  CONTEXT_LAYER_CONTACTS,
  CONTEXT_LAYER_INFERENCE,
  CONTEXT_LAYER_VOICE,
} from '../../../main/account/feature-flags.ts';
import { type ExperimentFlags, useExperiments } from './experiments.ts';

/** How much the pages say of people. Each phase needs the first. */
export interface ContextLayer {
  /** Names of people and speakers, and who does a to-do. */
  phase1: boolean;
  /** Guesses from what was said. */
  phase2: boolean;
  /** Guesses from how somebody sounds. */
  phase3: boolean;
  /** To-dos shared with contacts. */
  phase4: boolean;
}

export function contextLayerOf(flags: ExperimentFlags): ContextLayer {
  const phase1 = flags[CONTEXT_LAYER] === true;
  const withPeople = (flag: string) => phase1 && flags[flag] === true;
  return {
    phase1,
    phase2: withPeople(CONTEXT_LAYER_INFERENCE),
    phase3: withPeople(CONTEXT_LAYER_VOICE),
    phase4: withPeople(CONTEXT_LAYER_CONTACTS),
  };
}

export function useContextLayer(): ContextLayer {
  const { flags } = useExperiments();
  return useMemo(() => contextLayerOf(flags), [flags]);
}
