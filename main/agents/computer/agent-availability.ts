/** Which installation of an agent is used. */
export const PROVIDER_SOURCES = ['claude_app', 'terminal', 'bundled'] as const;

/** Whether an agent can work on a computer, and what stands in its way. */
export interface AgentAvailability {
  available: boolean;
  /** The user paused it on that computer. */
  paused?: true;
  /** It isn't installed. */
  missing?: true;
  signedIn?: boolean;
  version?: string;
  reason?: string;
  builtIn?: true;
  source?: (typeof PROVIDER_SOURCES)[number];
  /** It can plan first and change nothing. */
  planMode?: true;
  appSignedIn?: true;
  appInstalled?: true;
}

/** By provider id. */
export interface Availabilities {
  readonly [provider: string]: AgentAvailability;
}
