/** Whether Tovra is connected to the account, and its pause. Only asked while its feature is on. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { describeError, isUnanswered, QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import type { TovraAccess } from './experiments-state.ts';

export interface TovraAccessDeps {
  api: Pick<QuarroApi, 'getTovraIntegration' | 'setTovraEnabled'>;
  /** Whether the feature is on. */
  enabled: () => boolean;
  generation: () => number;
  onChange: () => void;
}

export type TovraAccessService = ReturnType<typeof createTovraAccess>;

export function createTovraAccess({ api, enabled, generation, onChange }: TovraAccessDeps) {
  let known: { generation: number; state?: TovraAccess } = { generation: generation() };
  let reading: { generation: number; done: Promise<void> } | undefined;

  const knownState = () => (known.generation === generation() ? known.state : undefined);

  function take(begun: number, state: TovraAccess | undefined): void {
    if (begun !== generation() || state === knownState()) return;
    known = { generation: begun, state };
    onChange();
  }

  async function read(begun: number): Promise<void> {
    if (!enabled()) {
      take(begun, undefined);
      return;
    }
    try {
      take(begun, accessIn(await api.getTovraIntegration()));
    } catch (failure) {
      console.warn('[tovra] could not read the integration:', describeError(failure));
      // Without an answer nothing speaks against what was known.
      if (failure instanceof QuarroApiError && !isUnanswered(failure)) take(begun, undefined);
    }
  }

  return {
    state: (): TovraAccess | undefined => (enabled() ? knownState() : undefined),

    async setPaused(paused: boolean): Promise<void> {
      const begun = generation();
      take(begun, accessIn(await api.setTovraEnabled(!paused)));
    },

    /** Settles with the read that is under way. */
    refresh(): Promise<void> {
      const begun = generation();
      if (reading?.generation === begun) return reading.done;
      const started = { generation: begun, done: read(begun) };
      reading = started;
      return started.done.finally(() => {
        if (reading === started) reading = undefined;
      });
    },
  };
}

function accessIn({ pairingStatus, enabled }: StoredRecord): TovraAccess {
  if (pairingStatus !== 'paired') return 'connect';
  return enabled === true ? 'connected' : 'paused';
}
