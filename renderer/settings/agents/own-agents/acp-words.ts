/** The agents that the user adds by their command, in words. */
import type { AcpAgent } from '../../../../main/agents/acp/acp-agent.ts';
import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import {
  type AcpProvider,
  isAcpProvider,
  providerName,
} from '../../../../main/conversation/threads/agent-providers.ts';
import { t } from '../../../kit/translator.ts';

const PREFIX = 'acp:';

/** A name that the core takes. */
export const NAME = /^[a-z0-9][a-z0-9_-]{0,31}$/;

export const acpProvider = (name: string): AcpProvider => `${PREFIX}${name}`;

/** The arguments of a line: parted by blanks, where double quotes hold together what has some. */
export function parseArgs(line: string): string[] {
  const args: string[] = [];
  let current: string | undefined;
  let isQuoted = false;
  for (const sign of line) {
    if (sign === '"') {
      isQuoted = !isQuoted;
      current ??= '';
    } else if (!isQuoted && /\s/.test(sign)) {
      if (current !== undefined) args.push(current);
      current = undefined;
    } else {
      current = (current ?? '') + sign;
    }
  }
  if (current !== undefined) args.push(current);
  return args;
}

/** A command to be read only: quotes within an argument aren't told apart. */
export function commandLine({ command, args }: Pick<AcpAgent, 'command' | 'args'>): string {
  return [command, ...args.map((arg) => (/\s/.test(arg) ? `"${arg}"` : arg))].join(' ');
}

export function removedNotice(name: string, conversations: number): string | undefined {
  if (conversations === 0) return undefined;
  return t('agents.acp.removed', { name: providerName(acpProvider(name)), count: conversations });
}

/** The names of those that this computer reports, the built-in ones among them. */
export function reportedAcp({ providers }: Pick<AgentsStatus, 'providers'>): string[] {
  return Object.keys(providers ?? {})
    .filter(isAcpProvider)
    .map((provider) => provider.slice(PREFIX.length));
}
