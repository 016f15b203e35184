import {
  filledText,
  flagOf,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';
import type { SessionRecord } from '../events/session-record.ts';
import { type ConversationAgent, isConversationAgent } from './agent-providers.ts';
import { type PrStatuses, prStatusesOf } from './pull-request.ts';

export interface ContextUse {
  used: number;
  size: number;
  cost?: { amount: number; currency: string };
}

/** A turn that runs in the agent's own application, outside this product. */
export interface OwnAppTurn {
  user: string;
  at?: string;
  /** How long the report holds, in milliseconds of the epoch. */
  until: number;
}

export const BACKGROUND_KINDS = ['shell', 'subagent', 'monitor'] as const;
/** "unconfirmed" is a stop that the computer has not confirmed. */
export const LISTED_STATES = ['running', 'stopping', 'unconfirmed'] as const;
/** The user stopped it, the work it served ended, a stop of the turn ended it, or the agent restarted. */
export const END_CAUSES = ['user', 'work', 'stop', 'restart'] as const;
export const END_OUTCOMES = ['completed', 'failed'] as const;

interface BackgroundWork {
  taskId: string;
  kind: (typeof BACKGROUND_KINDS)[number];
  label: string;
}

/** Work that an agent left running beside its turns. */
export interface BackgroundTask extends BackgroundWork {
  startedAt: string;
  state: (typeof LISTED_STATES)[number];
  inClaude?: true;
}

export interface BackgroundEnd extends BackgroundWork {
  cause?: (typeof END_CAUSES)[number];
  /** It ran to its own end. */
  outcome?: (typeof END_OUTCOMES)[number];
  endedAt: string;
}

/** Which agent holds a conversation, where it works, and what it reported about itself. */
export interface AgentInfo {
  provider: ConversationAgent;
  deviceId: string;
  workspaceLabel?: string;
  workspaceId?: string;
  model?: string;
  effort?: string;
  defaultEffort?: string;
  /** What the agent made of the model choice. */
  defaultModel?: string;
  /** The agent's own ids of its thread and of the one that started it. */
  providerThreadId?: string;
  parentThreadId?: string;
  todoId?: string;
  /** The product AI's chat that handed the conversation over. */
  chatSessionId?: string;
  context?: ContextUse;
  prs?: PrStatuses;
  runningInOwnApp?: OwnAppTurn;
  background?: BackgroundTask[];
  backgroundEnded?: BackgroundEnd[];
  backgroundEnds?: BackgroundEnd[];
}

/** Every list asks for the agents of all conversations. What one does in its own application holds only for a while. */
const lasting = new WeakMap<object, AgentInfo>();

/** The agent that holds a session; none where no agent does. Tovra's conversations have no computer. */
export function agentOf(session: SessionRecord | undefined, now = Date.now()): AgentInfo | undefined {
  const agent = recordOf(session?.state?.agent);
  const known = lasting.get(agent);
  if (known) return known;
  const deviceId = textOf(agent.deviceId);
  if (!isConversationAgent(agent.provider) || deviceId === undefined) return undefined;
  const workspace = recordOf(agent.workspace);
  const prs = prStatusesOf(agent.prs);
  const info = present<AgentInfo>({
    provider: agent.provider,
    deviceId,
    workspaceLabel: filledText(workspace.label),
    workspaceId: filledText(workspace.id),
    model: filledText(agent.model),
    effort: filledText(agent.effort),
    ...defaultsOf(agent),
    providerThreadId: filledText(agent.providerThreadId),
    parentThreadId: filledText(agent.parentThreadId),
    todoId: filledText(agent.todoId),
    chatSessionId: filledText(agent.chatSessionId),
    context: contextOf(agent.context),
    prs: Object.keys(prs).length > 0 ? prs : undefined,
    runningInOwnApp: ownAppTurnOf(agent.nativeTurn, now),
    background: backgroundOf(agent.background),
    backgroundEnded: endsOf(agent.backgroundEnded),
    backgroundEnds: endsOf(agent.backgroundEnds),
  });
  if (!info.runningInOwnApp) lasting.set(agent, info);
  return info;
}

/** What the agent reported about a model holds only while the conversation uses that model. */
function defaultsOf({
  model,
  defaultEffort,
}: StoredRecord): Pick<AgentInfo, 'defaultEffort' | 'defaultModel'> {
  const reported = recordOf(defaultEffort);
  if (filledText(reported.model) !== filledText(model)) return {};
  return { defaultEffort: filledText(reported.effort), defaultModel: filledText(reported.resolvedModel) };
}

export function contextOf(value: unknown): ContextUse | undefined {
  const context = recordOf(value);
  const used = numberOf(context.used);
  const size = numberOf(context.size);
  if (used === undefined || used < 0 || size === undefined || size <= 0) return undefined;
  return present<ContextUse>({ used, size, cost: costOf(context.cost) });
}

function costOf(value: unknown): ContextUse['cost'] {
  const cost = recordOf(value);
  const amount = numberOf(cost.amount);
  const currency = filledText(cost.currency);
  return amount !== undefined && amount >= 0 && currency ? { amount, currency } : undefined;
}

/** A report whose time has passed says nothing any more. */
export function ownAppTurnOf(value: unknown, now: number): OwnAppTurn | undefined {
  const turn = recordOf(value);
  const user = filledText(turn.user);
  const until = numberOf(turn.until);
  if (!user || until === undefined || until <= now) return undefined;
  return present<OwnAppTurn>({ user, at: filledText(turn.at), until });
}

export function backgroundOf(value: unknown): BackgroundTask[] | undefined {
  return unlessEmpty(
    readAll(value, (entry) => {
      const stored = recordOf(entry);
      const work = backgroundWork(stored);
      const startedAt = filledText(stored.startedAt);
      const state = oneOf(LISTED_STATES, stored.state);
      if (!work || !startedAt || !state) return undefined;
      return present<BackgroundTask>({ ...work, startedAt, state, inClaude: flagOf(stored.inClaude) });
    }),
  );
}

export function endsOf(value: unknown): BackgroundEnd[] | undefined {
  return unlessEmpty(
    readAll(value, (entry) => {
      const stored = recordOf(entry);
      const work = backgroundWork(stored);
      const endedAt = filledText(stored.endedAt);
      if (!work || !endedAt) return undefined;
      const cause = oneOf(END_CAUSES, stored.cause);
      return present<BackgroundEnd>({
        ...work,
        cause,
        outcome: oneOf(END_OUTCOMES, stored.outcome),
        endedAt,
      });
    }),
  );
}

function backgroundWork(stored: StoredRecord): BackgroundWork | undefined {
  const taskId = filledText(stored.taskId);
  const label = filledText(stored.label);
  return taskId && label
    ? { taskId, kind: oneOf(BACKGROUND_KINDS, stored.kind) ?? 'shell', label }
    : undefined;
}
