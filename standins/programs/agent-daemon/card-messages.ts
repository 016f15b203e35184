/** What the daemon and its card on the desktop page tell each other. */
export const DAEMON_LINK = 'agent-daemon';

/** A daemon that hangs hears nothing until it behaves again; one that refuses to stop does everything but that. */
export const DAEMON_ORDERS = [
  'Share its project',
  'Crash',
  'Hang',
  'Refuse to stop',
  'Behave',
  'Work in the agent’s own app',
] as const;
export type DaemonOrder = (typeof DAEMON_ORDERS)[number];

export interface DaemonAtWork {
  pid: number;
  /** The folder that its agent works in, once it is shared. */
  project: string;
  turns: number;
  lastOrder?: DaemonOrder;
}
