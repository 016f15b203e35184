/*
 * Lets a page read the experiments through one request that takes no arguments and goes straight
 * to the service.
 */
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Experiments = typeof IpcInvoke.experiments;

export interface ExperimentsDeps {
  experiments: ServiceOf<Experiments>;
}

export function experimentsHandlers({ experiments }: ExperimentsDeps): Handlers<Experiments> {
  return { get: handle(() => experiments.get()) };
}
