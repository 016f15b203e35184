import type { AgentRequest } from '../../conversation/events/agent-request.ts';
import type { PlanRecord } from '../messages/plan-record.ts';
import type { Availabilities } from './agent-availability.ts';

/** The account's computers and what their agents can do. */
export interface AgentsStatus {
  /** About this computer: not read yet, not one of the account's, there and online, or there and away. */
  state: 'checking' | 'not_set_up' | 'ready' | 'not_running';
  /** The `deviceId` of this computer, also where that is no Mac. */
  thisMacId?: string;
  /** This computer's. */
  providers: Availabilities | null;
  devices: AgentsComputer[];
  plans?: PlanRecord[];
  /** What the product AI itself asks the user. */
  ownRequests?: OwnRequest[];
}

/** The status with this computer's way to the account. */
export interface AgentsView extends AgentsStatus {
  connecting?: true;
  connectError?: string;
}

export interface OwnRequest {
  request: AgentRequest;
  /** The name of the computer that it is about; may be empty. */
  computer: string;
}

interface ByProvider<Value> {
  readonly [provider: string]: Value;
}

export interface AgentsComputer {
  deviceId: string;
  name: string;
  platform?: string;
  /** The agents whose changes can be taken back; unknown when absent. */
  undoAgents?: string[];
  online: boolean;
  lastSeenAt?: string;
  asleep?: true;
  signingOut?: true;
  /** A new conversation can't tell which folder to start in. */
  needsFolder?: true;
  workspaces?: Workspace[];
  models?: ByProvider<AgentModel[]>;
  limits?: ByProvider<UsageLimit>;
  /** By provider, then by the limit key that a model names. */
  modelLimits?: ByProvider<ByProvider<UsageLimit>>;
  usage?: ByProvider<AgentUsage>;
  /** The servers that an agent is set up with. */
  tools?: ByProvider<unknown[]>;
  providers?: Availabilities;
}

/** A folder that a computer shares with its agents. */
export interface Workspace {
  id: string;
  label: string;
  default?: true;
}

export interface AgentModel {
  id: string;
  label: string;
  isDefault?: true;
  latest?: true;
  efforts?: string[];
  defaultEffort?: string;
  limitKey?: string;
}

/** The agent can't work until then (milliseconds). */
export interface UsageLimit {
  resetsAt?: number;
}

export interface AgentUsage {
  plan?: string;
  windows: UsageWindow[];
}

export interface UsageWindow {
  minutes: number;
  percent: number;
  resetsAt?: number;
  /** The models that it counts. */
  scope?: string;
}
