/**
 * Connects this computer by itself, at most once for each sign-in and only when it is known not to be connected.
 * What fails is left to the person, who is shown why and can connect by hand.
 */
import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { AgentsView } from './agents-status.ts';

export type ConnectionView = Pick<AgentsView, 'connecting' | 'connectError'>;

export interface AutoConnectDeps {
  signedIn: () => boolean;
  generation: () => number;
  /** No answer while nobody can tell. */
  connectedHere: () => Promise<boolean | undefined>;
  connect: (automatic: boolean) => Promise<void>;
  onChange: (attempt: ConnectionView) => void;
  wording: Pick<DeviceWording, 'onThis'>;
}

export interface AutoConnect {
  /** For whenever the sign-in or the agents status has changed. */
  reconcile: () => void;
  /** Callers at the same time share one connect. */
  connectNow: (automatic?: boolean) => Promise<void>;
  state: () => ConnectionView;
}

export function createAutoConnect(deps: AutoConnectDeps): AutoConnect {
  const { signedIn, generation, connectedHere, connect, onChange, wording } = deps;
  let attempt: ConnectionView = {};
  /** Sign-in generations: of the attempt that is shown, of the last decision, of the work under way. */
  let publishedIn: number | undefined;
  let decided: number | undefined;
  let workingFor: number | undefined;
  let deciding = false;
  let connecting: Promise<void> | undefined;
  /** Another sign-in came while work for an earlier one was under way. */
  let pending = false;

  function publish(state: ConnectionView): void {
    attempt = state;
    publishedIn = generation();
    onChange(state);
  }

  function connectNow(automatic = false): Promise<void> {
    if (connecting) return connecting;
    workingFor = generation();
    connecting = runConnect(automatic, workingFor).finally(() => {
      connecting = undefined;
      settle();
    });
    return connecting;
  }

  async function runConnect(automatic: boolean, begun: number): Promise<void> {
    publish({ connecting: true });
    try {
      await connect(automatic);
      if (generation() === begun) publish({});
    } catch (failure) {
      const told = failure instanceof Error ? failure.message : '';
      if (generation() === begun)
        publish({ connectError: told || wording.onThis(t('errors.connect-failed')) });
      throw failure;
    }
  }

  function reconcile(): void {
    const current = generation();
    if (!connecting && publishedIn !== current && (attempt.connecting || attempt.connectError)) publish({});
    if (deciding || connecting) {
      pending ||= workingFor !== current;
      return;
    }
    if (decided === current || !signedIn()) return;
    workingFor = current;
    deciding = true;
    void decide(current).finally(() => {
      deciding = false;
      settle();
    });
  }

  async function decide(begun: number): Promise<void> {
    const connected = await connectedHere().catch(() => undefined);
    if (connected === undefined || generation() !== begun) return;
    decided = begun;
    if (!connected) await connectNow(true).catch(() => undefined);
  }

  function settle(): void {
    if (!pending || deciding || connecting) return;
    pending = false;
    reconcile();
  }

  return { reconcile, connectNow, state: () => attempt };
}
