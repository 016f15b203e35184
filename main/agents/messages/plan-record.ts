/** How far a plan of the product AI has come. */
export interface PlanRecord {
  id: string;
  /** The chat that it was proposed in. */
  sessionId: string;
  /** "proposed" waits for the user; also "running", "stopped", "superseded" and later words. */
  status: string;
  title?: string;
  createdAt?: string;
  /** The plan is a single hand-over that it asks about. */
  ask?: { goal: string; folder?: string };
  steps: PlanRecordStep[];
  /** "limit" after too many steps followed each other by themselves. */
  paused?: string;
  continuedAt?: string;
  /** Steps may be given to another agent. */
  agentChange?: boolean;
}

export interface PlanRecordStep {
  id: string;
  provider: string;
  status: string;
  title?: string;
  deviceId?: string;
  conversationId?: string;
  taskId?: string;
  after?: string;
  /** Why it is held back. */
  held?: string;
  /** Markdown. */
  summary?: string;
  model?: string;
  effort?: string;
}

/** Ids of the brief lines to leave out, by step. */
export interface PlanExclusions {
  readonly [stepId: string]: readonly string[];
}

export interface PlanAgents<Agent> {
  readonly [stepId: string]: Agent;
}

export interface PlanOptions {
  readonly [stepId: string]: AgentOptions;
}

/** None goes back to the agent's own choice. */
export interface AgentOptions {
  model?: string | null;
  effort?: string | null;
}

export interface PlanApproved {
  /** A preference was saved with the approval. */
  remembered?: unknown;
}

export interface ActiveChains {
  causes: string[];
  /** Chains that wait for the user after many automatic replies. */
  paused: string[];
  labels?: { readonly [cause: string]: string };
  participants?: { readonly [cause: string]: readonly string[] };
}
