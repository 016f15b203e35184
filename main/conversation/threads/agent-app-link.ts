import { UUID_IN_ANY_CASE } from '../../base/values/ids.ts';
import type { AgentInfo } from './agent-info.ts';
import { type AcpProvider, isAcpProvider } from './agent-providers.ts';

interface InstalledApps {
  /** The paths of an agent's own application on this platform, in the order to try them. */
  appsOf: (provider: AcpProvider) => readonly string[];
  exists: (path: string) => boolean;
}

/** The address that opens the conversation, or at least the application, where the agent has its own. */
export function agentAppLink(
  { provider, providerThreadId = '' }: Pick<AgentInfo, 'provider' | 'providerThreadId'>,
  { appsOf, exists }: InstalledApps,
): string | undefined {
  if (isAcpProvider(provider)) {
    const path = appsOf(provider).find(exists);
    return path && fileAddress(path);
  }
  if (provider === 'claude') return 'claude://code/new';
  return UUID_IN_ANY_CASE.test(providerThreadId) ? `codex://threads/${providerThreadId}` : 'codex://launch';
}

/** A path as a file address, of either system, wherever this runs. */
function fileAddress(path: string): string {
  const [, drive] = /^([A-Za-z]:)[\\/]/.exec(path) ?? [];
  const isOfWindows = drive !== undefined || path.startsWith('\\\\');
  const names = path.split(isOfWindows ? /[\\/]/ : '/').map(encodeURIComponent);
  if (drive) return `file:///${[drive, ...names.slice(1)].join('/')}`;
  return `file:${isOfWindows ? '' : '//'}${names.join('/')}`;
}
