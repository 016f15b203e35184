/*
 * Declares the one request that reads the state of the experiments.
 */
import type { ExperimentsState } from '../../shell/features/experiments-state.ts';
import { request } from './operation.ts';

/**
 * The answer has the type that the `experiments.onChange` event carries, so a page can read once
 * and then follow the event.
 */
export const experiments = {
  get: request<() => ExperimentsState>(0),
};
