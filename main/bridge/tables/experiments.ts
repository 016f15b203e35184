import type { ExperimentsState } from '../../shell/experiments-state.ts';
import { request } from './operation.ts';

export const experiments = {
  get: request<() => ExperimentsState>(0),
};
