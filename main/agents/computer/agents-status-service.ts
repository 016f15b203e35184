/**
 * The account's computers as the back end sees them, and which of them this one is. What the local daemon says of
 * itself is the supervisor's; only a fresh sign-in is shown here before the back end has heard of it.
 */
import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { ComputerRecord } from '../../account/back-end/computers.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { present, unlessEmpty } from '../../base/values/stored-values.ts';
import { AgentsError, logFailure } from '../agents-error.ts';
import type { PlanRecord } from '../messages/plan-record.ts';
import type { Pairing } from '../state-folder/credentials.ts';
import type { AgentAvailability, Availabilities } from './agent-availability.ts';
import type { AgentsStatus } from './agents-status.ts';
import { deviceOf, providersOf } from './computer-rows.ts';

export const CHECKING: AgentsStatus = { state: 'checking', providers: null, devices: [] };
const NOT_SET_UP: AgentsStatus = { state: 'not_set_up', providers: null, devices: [] };

export interface AgentsStatusService {
  get: () => AgentsStatus;
  /** Shares a read that is under way, and never fails. */
  refresh: () => Promise<AgentsStatus>;
  /** For when something has just changed: its read begins after the call, and it fails when that does. */
  sync: () => Promise<void>;
  applyPlan: (plan: PlanRecord) => void;
  confirmSignIn: (provider: string, reported: AgentAvailability) => void;
  reset: () => void;
}

export interface AgentsStatusDeps {
  api: Pick<QuarroApi, 'readDesktopFleet'>;
  pairing: () => Promise<Pairing | undefined>;
  paused: () => Promise<ReadonlySet<string>>;
  generation: () => number;
  onChange: (status: AgentsStatus) => void;
  macName: () => string;
  wording: Pick<DeviceWording, 'onAny'>;
}

type Fleet = Awaited<ReturnType<QuarroApi['readDesktopFleet']>>;

export function createAgentsStatus(deps: AgentsStatusDeps): AgentsStatusService {
  const { api, generation, onChange, macName, wording } = deps;
  let status = CHECKING;
  let statusText = JSON.stringify(status);
  /** The last that could be read. */
  let fleet: Fleet | undefined;
  let reading: { begun: number; listed: Promise<boolean> } | undefined;
  /** The plans that changed since the last read began, which may not know of that yet. */
  let changedPlans: PlanRecord[] = [];
  /** `replaces` is what the back end said of that agent before. */
  let confirmed: { provider: string; shown: AgentAvailability; replaces: string } | undefined;

  function publish(next: AgentsStatus): void {
    const text = JSON.stringify(next);
    if (text === statusText) return;
    status = next;
    statusText = text;
    onChange(next);
  }

  /** Answers whether the computers were listed. A read of an earlier sign-in will publish nothing, and isn't shared. */
  function sharedRead(): Promise<boolean> {
    const begun = generation();
    if (reading?.begun === begun) return reading.listed;
    const listed: Promise<boolean> = read(begun)
      .catch((failure) => {
        console.error(`[agents] status failed: ${describeError(failure)}`);
        return false;
      })
      .finally(() => {
        if (reading?.listed === listed) reading = undefined;
      });
    reading = { begun, listed };
    return listed;
  }

  async function read(begun: number): Promise<boolean> {
    changedPlans = [];
    const [pairing, paused] = await Promise.all([deps.pairing(), deps.paused()]);
    const fresh = await api.readDesktopFleet().catch((failure) => logFailure('list Macs', failure));
    if (generation() !== begun) return false;
    if (fresh) fleet = { ...fresh, plans: changedPlans.reduce(withPlan, fresh.plans) };
    if (fleet) publish(withConfirmed(deriveStatus(fleet, pairing, macName(), paused)));
    else if (!pairing) publish(NOT_SET_UP);
    return fresh !== undefined;
  }

  function withConfirmed(read: AgentsStatus): AgentsStatus {
    if (confirmed && JSON.stringify(read.providers?.[confirmed.provider]) === confirmed.replaces) {
      return withOwnProviders(read, { ...read.providers, [confirmed.provider]: confirmed.shown });
    }
    confirmed = undefined;
    return read;
  }

  return {
    get: () => status,
    refresh: () => sharedRead().then(() => status),
    async sync() {
      await reading?.listed;
      if (!(await sharedRead())) throw new AgentsError(wording.onAny(t('errors.macs-unlisted')));
    },
    applyPlan(plan) {
      changedPlans.push(plan);
      const plans = withPlan(status.plans ?? [], plan);
      fleet &&= { ...fleet, plans };
      publish({ ...status, plans });
    },
    confirmSignIn(provider, reported) {
      const entry = status.providers?.[provider];
      if (!entry) return;
      const { paused = reported.paused } = entry;
      const shown = present({ ...reported, paused, source: reported.source ?? entry.source });
      // After an earlier confirmation the entry is that one, which the back end never said.
      const replaces = confirmed?.provider === provider ? confirmed.replaces : JSON.stringify(entry);
      confirmed = { provider, shown, replaces };
      publish(withOwnProviders(status, { ...status.providers, [provider]: shown }));
    },
    reset() {
      fleet = undefined;
      confirmed = undefined;
      publish(CHECKING);
    },
  };
}

function withPlan(known: PlanRecord[], plan: PlanRecord): PlanRecord[] {
  const isKnown = known.some(({ id }) => id === plan.id);
  return isKnown ? known.map((each) => (each.id === plan.id ? plan : each)) : [plan, ...known];
}

/** Nobody knows while the status is being read for the first time. */
export function connectedToAccount({ state }: AgentsStatus): boolean | undefined {
  return state === 'checking' ? undefined : state !== 'not_set_up';
}

function deriveStatus(
  { devices, plans, ownRequests }: Fleet,
  pairing: Pairing | undefined,
  macName: string,
  paused: ReadonlySet<string>,
): AgentsStatus {
  const listed = present({ devices: devices.map(deviceOf), plans: unlessEmpty(plans), ownRequests });
  const own = pairing && thisComputerAmong(devices, pairing, macName);
  if (!own) return { ...NOT_SET_UP, ...listed };
  const state = own.online === true ? 'ready' : 'not_running';
  return withOwnProviders(
    { state, thisMacId: own.deviceId, providers: null, ...listed },
    providersOf(own, paused),
  );
}

function thisComputerAmong(devices: ComputerRecord[], { deviceId, deviceName }: Pairing, macName: string) {
  return devices.find((device) =>
    deviceId ? device.deviceId === deviceId : device.name === (deviceName ?? macName),
  );
}

function withOwnProviders(status: AgentsStatus, providers: Availabilities): AgentsStatus {
  const devices = status.devices.map((row) =>
    row.deviceId === status.thisMacId ? { ...row, providers } : row,
  );
  return { ...status, providers, devices };
}
