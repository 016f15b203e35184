/** The agents that come with the application. The daemon knows how to start them, and is told only their names. */
import type { AcpProvider } from '../../conversation/threads/agent-providers.ts';

export interface BuiltInAgent {
  name: string;
  label: string;
  command: string;
  args: string[];
  /** Where its own application is installed. */
  apps: { [Platform in NodeJS.Platform]?: string[] };
}

const ANTIGRAVITY: BuiltInAgent = {
  name: 'antigravity',
  label: 'Antigravity',
  command: 'agy',
  args: ['acp', '--process-per-session'],
  apps: { darwin: ['/Applications/Antigravity.app'] },
};

export const ACP_CATALOG: readonly BuiltInAgent[] = [ANTIGRAVITY];

export function builtInApps(provider: AcpProvider, platform: NodeJS.Platform): readonly string[] {
  return ACP_CATALOG.find(({ name }) => provider === `acp:${name}`)?.apps[platform] ?? [];
}
