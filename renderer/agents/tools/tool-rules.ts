/** What the tools of a conversation amount to. */
import type {
  ConversationTools,
  McpServer,
  SlashCommand,
  ToolSwitch,
} from '../../../main/agents/messages/agent-tools.ts';
import { t } from '../../kit/translator.ts';
import { slashCommands } from '../composer/slash-commands.ts';

export const COMMANDS_SHOWN = 3;

/** How many tools are on, of those that the user can switch here. */
export function toolsOn({ mcp, skills, skillsToggleable }: ConversationTools): number {
  const switches = [...mcp.filter(({ toggleable }) => toggleable), ...(skillsToggleable ? skills : [])];
  return switches.filter(({ enabled }) => enabled).length;
}

export function hasToggle({ mcp, skills, skillsToggleable }: ConversationTools): boolean {
  return mcp.some(({ toggleable }) => toggleable) || (skillsToggleable && skills.length > 0);
}

export function withChoice(
  tools: ConversationTools,
  kind: ToolSwitch,
  name: string,
  enabled: boolean,
): ConversationTools {
  const switched = <Tool extends { name: string }>(list: Tool[]) =>
    list.map((tool) => (tool.name === name ? { ...tool, enabled } : tool));
  return kind === 'mcp'
    ? { ...tools, mcp: switched(tools.mcp) }
    : { ...tools, skills: switched(tools.skills) };
}

/** A skill is also a command, and is listed once. The row that unfolds the rest never stands for only one. */
export function panelCommands(
  { commands, skills }: ConversationTools,
  provider: string,
): { all: SlashCommand[]; shown: SlashCommand[] } {
  const skillNames = new Set(skills.map(({ name }) => name));
  const all = slashCommands(commands, provider).filter(({ name }) => !skillNames.has(name));
  return { all, shown: all.length > COMMANDS_SHOWN + 1 ? all.slice(0, COMMANDS_SHOWN) : all };
}

export function serverLine(
  { enabled, status, tools }: McpServer,
  agent: string,
): { text: string; warns?: true } {
  if (!enabled) return { text: t('agent.tools.off') };
  switch (status) {
    case 'pending':
      return { text: t('agent.tools.connecting') };
    case 'needs_auth':
      return { text: t('agent.tools.needs-sign-in', { agent }), warns: true };
    case 'failed':
      return { text: t('agent.tools.failed'), warns: true };
    case 'connected':
      return {
        text:
          tools === undefined
            ? t('agent.tools.connected')
            : t('agent.tools.connected-with', { count: tools }),
      };
    default:
      return { text: t('agent.tools.on') };
  }
}

/** What stands in place of a server's switch. Without a status, only the agent's settings were read. */
export function serverState({ enabled, status }: McpServer): string {
  if (status === undefined) return t(enabled ? 'agent.tools.configured' : 'agent.tools.disabled');
  return onOrOff(enabled);
}

export function onOrOff(enabled: boolean): string {
  return t(enabled ? 'agent.tools.on' : 'agent.tools.off');
}
