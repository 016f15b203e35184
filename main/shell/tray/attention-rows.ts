/** The rows for what waits for the person, and for what agents are busy with. */
import { t } from '../../../catalogs/app-language.ts';
import type { AgentsComputer } from '../../agents/computer/agents-status.ts';
import { shortened } from '../../base/values/text.ts';
import type { StepKind } from '../../conversation/steps/reply-step.ts';
import { providerName } from '../../conversation/threads/agent-providers.ts';
import { type AgentConversationRow, badEnd } from '../../conversation/threads/conversation-row.ts';
import { type MenuItem, row } from '../menus/menu-row.ts';
import type { TrayActions } from './tray-actions.ts';
import type { AgentIcons } from './tray-pictures.ts';

export interface Attention {
  needsYou: number;
  /** Plans that wait for approval. */
  plans: readonly ProposedPlan[];
  /** Tovra's running chats. */
  tovra: readonly { sessionId: string; title: string }[];
  agentIcons: AgentIcons;
  agentDevices: readonly Pick<AgentsComputer, 'deviceId' | 'providers'>[];
}

export interface ProposedPlan {
  id: string;
  sessionId: string;
  /** How many it has. */
  steps: number;
}

type RunningChat = Pick<AgentConversationRow, 'sessionId' | 'provider' | 'title' | 'deviceId'>;

const MOST_ROWS = 5;
const LONGEST_TITLE = 36;
const ANTIGRAVITY = 'acp:antigravity';

export function attentionRows(
  conversations: readonly AgentConversationRow[],
  actions: TrayActions,
  attention: Attention,
): MenuItem[] {
  const { needsYou, plans, tovra } = attention;
  const { openNeedsYou } = actions;
  const asking = conversations.filter((each) => each.needsYou > 0);
  const running = conversations.filter((each) => each.running && each.needsYou === 0);
  const rows = [
    ...plans.map((plan) => planRow(plan, actions)),
    ...asking.map((each) => conversationRow(each, needText(each), actions, attention)),
    ...running.map((each) => conversationRow(each, activityText(each.activity), actions, attention)),
    ...tovra.map((chat) =>
      conversationRow({ ...chat, provider: 'tovra' }, t('work.activity.replying'), actions, attention),
    ),
  ];
  const isCut = rows.length > MOST_ROWS;
  return [
    ...(needsYou > 0 ? [row(t('tray.needs-you-count', { count: needsYou }), openNeedsYou)] : []),
    ...rows.slice(0, MOST_ROWS),
    ...(isCut ? [row(t('tray.show-all', { count: rows.length }), openNeedsYou)] : []),
  ];
}

/** The ids tell apart two menus that read the same and lead elsewhere. */
function planRow({ id, sessionId, steps }: ProposedPlan, { openPlan }: TrayActions): MenuItem {
  return {
    ...row(t('chat.has-plan', { agent: 'Noriva' }), () => openPlan({ id, sessionId })),
    id: `plan:${id}`,
    sublabel: t('work.ask.steps', { count: steps }),
  };
}

function conversationRow(
  chat: RunningChat,
  sublabel: string,
  { openConversation }: TrayActions,
  attention: Attention,
): MenuItem {
  const { sessionId, provider, title } = chat;
  return {
    ...row(`${providerName(provider)} · ${shortened(title, LONGEST_TITLE)}`, () =>
      openConversation(sessionId),
    ),
    id: `conversation:${sessionId}`,
    sublabel,
    icon: markOf(chat, attention),
  };
}

function needText(row: AgentConversationRow): string {
  const end = row.request ? undefined : badEnd(row);
  return t(`work.${end ?? 'activity.needs-you'}`);
}

function activityText(activity: StepKind = 'other'): string {
  return t(`work.activity.${activity}`);
}

/** An agent may be called "antigravity" without being the one that comes with the application. */
function markOf(
  { provider, deviceId }: RunningChat,
  { agentIcons, agentDevices }: Pick<Attention, 'agentIcons' | 'agentDevices'>,
): MenuItem['icon'] {
  if (provider === 'claude' || provider === 'codex' || provider === 'tovra') return agentIcons[provider];
  const computer = agentDevices.find((each) => each.deviceId === deviceId);
  const isBuiltIn = provider === ANTIGRAVITY && computer?.providers?.[ANTIGRAVITY]?.builtIn === true;
  return agentIcons[isBuiltIn ? ANTIGRAVITY : 'acp'];
}
