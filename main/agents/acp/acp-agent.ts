/** An agent that the user added by its command. */
export interface AcpAgent {
  name: string;
  command: string;
  args: string[];
}

export interface AcpChange {
  agents: AcpAgent[];
  /** The agents' program runs with the new list already. */
  restarted: boolean;
}
