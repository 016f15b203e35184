/** The commands that "/" offers: those that the agent declares, and a few that the application answers itself. */
import type { SlashCommand } from '../../../main/agents/messages/agent-tools.ts';
import { isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { t } from '../../kit/translator.ts';

export const NORIVA_COMMANDS = ['model', 'mcp', 'review', 'undo', 'new'] as const;
export type NorivaCommand = (typeof NORIVA_COMMANDS)[number];

/** A command without an action isn't offered. */
export type NorivaActions = { readonly [Name in NorivaCommand]?: () => void };

/** An agent declares its commands in its first turn. Until then, the built-in agents are known to have one. */
export function slashCommands(
  declared: readonly SlashCommand[] | undefined,
  provider: string,
): readonly SlashCommand[] {
  if (declared) return declared;
  return isAcpProvider(provider) ? [] : [{ name: 'compact', description: t('agent.slash.compact') }];
}

export function withNoriva(actions: NorivaActions, declared: readonly SlashCommand[]): SlashCommand[] {
  const own = NORIVA_COMMANDS.filter((name) => actions[name]);
  return [
    ...own.map((name) => ({ name, description: t(`agent.slash.${name}`) })),
    ...declared.filter(({ name }) => !isNoriva(name)),
  ];
}

export function isNoriva(name: string | undefined): name is NorivaCommand {
  return NORIVA_COMMANDS.some((own) => own === name);
}

export function norivaCommand(words: string, actions: NorivaActions): NorivaCommand | undefined {
  const name = commandName(words);
  return isNoriva(name) && actions[name] ? name : undefined;
}

export function slashCommand(
  words: string,
  declared: readonly SlashCommand[],
): { text: string; command: SlashCommand } | undefined {
  const name = commandName(words);
  const command = declared.find((each) => each.name === name);
  return command && { text: words.trim(), command };
}

function commandName(words: string): string | undefined {
  return /^\s*\/(\S+)/.exec(words)?.[1];
}

/** The application's commands take no words, so those behind one are the user's, and stay. So do pills. */
export function withoutCommand(draft: string): string {
  return draft.replace(/\/[^\s\uE000-\uF7FF]*\s*/, '').trimStart();
}

/** What is looked for, while nothing but the beginning of a command is typed. */
export function slashQuery(typed: string): string | undefined {
  return /^\/(\S*)$/.exec(typed)?.[1]?.toLowerCase();
}

/** Names that begin with the query, then those that hold it elsewhere. */
export function slashMatches(commands: readonly SlashCommand[], query: string): SlashCommand[] {
  const placeIn = ({ name }: SlashCommand) => name.toLowerCase().indexOf(query);
  return [...commands.filter((each) => placeIn(each) === 0), ...commands.filter((each) => placeIn(each) > 0)];
}
