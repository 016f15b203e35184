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

/**
 * Whether a feature is on, for whoever takes something from the user where it is off. Absent until the account's flags
 * have come: on a slow line the core answers long before that, with none at all.
 */
export function heardOf(answer: ExperimentsState | undefined, flag: string): boolean | undefined {
  const { flags } = answer ?? CLOSED;
  return Object.keys(flags).length > 0 ? flags[flag] === true : undefined;
}

export function useExperiments(): ExperimentsState {
  return useExperimentsAnswer() ?? CLOSED;
}

/** Asks what is on for something that happens later than it is drawn. */
export function useLatestExperiments(): () => ExperimentsState | undefined {
  const memory = useMemory();
  return useCallback(() => recall<ExperimentsState>(memory, EXPERIMENTS_KEY)?.data, [memory]);
}
