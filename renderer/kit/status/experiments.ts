/** What the account may try: features that come and go without a new version. */
import { useCallback } from 'react';
import type { ExperimentsState } from '../../../main/shell/features/experiments-state.ts';
import { useApi, useMemory } from '../api.tsx';
import { recall } from '../data/read-cache.ts';
import { useCoreState } from './core-state.ts';

export type ExperimentFlags = ExperimentsState['flags'];

/** What is on until it is known: nothing. */
export const CLOSED: ExperimentsState = { meetingCapture: false, flags: {}, announcements: [] };

export const EXPERIMENTS_KEY = 'experiments';

/**
 * What is on; absent until it is known, for a screen that must tell a feature that is off from one not heard of yet.
 */
export function useExperimentsAnswer(): ExperimentsState | undefined {
  return useCoreState(EXPERIMENTS_KEY, useApi().experiments, undefined);
}

export function useExperiments(): ExperimentsState {
  return useExperimentsAnswer() ?? CLOSED;
}

/** Asks what is on for something that happens later than it is drawn. */
export function useLatestExperiments(): () => ExperimentsState | undefined {
  const memory = useMemory();
  return useCallback(() => recall<ExperimentsState>(memory, EXPERIMENTS_KEY)?.data, [memory]);
}
