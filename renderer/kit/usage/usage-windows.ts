/** An agent's own plan has several limits, each over a window of time. Which of them is worth showing, and where. */
import type { AgentsStatus, AgentUsage, UsageWindow } from '../../../main/agents/computer/agents-status.ts';
import { type ConversationAgent, isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { isConnected } from '../threads/connected-agents.ts';
import { clampPercent } from './ai-usage.ts';

export interface Pace {
  /** How much of the window's time is gone, in percent. */
  elapsed: number;
  ahead: boolean;
}

export interface AgentHere {
  provider: ConversationAgent;
  lead?: UsageWindow;
}

const HINT_AT_PERCENT = 90;
const PACE_SLACK = 8;

export function openWindows(usage: AgentUsage | undefined, now = Date.now()): UsageWindow[] {
  return (usage?.windows ?? []).filter(({ resetsAt }) => resetsAt === undefined || resetsAt > now);
}

/** The fullest; of two as full, the shorter. */
export function tightest(windows: readonly UsageWindow[]): UsageWindow | undefined {
  return windows.toSorted((one, other) => other.percent - one.percent || one.minutes - other.minutes)[0];
}

export function hintWindow(usage: AgentUsage | undefined, now = Date.now()): UsageWindow | undefined {
  const window = tightest(openWindows(usage, now));
  return window && window.percent >= HINT_AT_PERCENT ? window : undefined;
}

/** The limit that a menu shows: one that is used up, else by preference one that can say when it begins anew. */
export function menuWindow(usage: AgentUsage | undefined, now = Date.now()): UsageWindow | undefined {
  const open = openWindows(usage, now);
  const fullest = tightest(open);
  if (fullest && fullest.percent >= 100) return fullest;
  return tightest(open.filter(({ resetsAt }) => resetsAt !== undefined)) ?? fullest;
}

/** `model` is the id and the label of the conversation's model, with a space between. */
export function ringWindow(
  usage: AgentUsage | undefined,
  model?: string,
  now = Date.now(),
): UsageWindow | undefined {
  const open = openWindows(usage, now);
  return tightest(
    model ? open.filter(({ scope }) => counts(scope?.toLowerCase(), model.toLowerCase())) : open,
  );
}

function counts(scope: string | undefined, model: string): boolean {
  if (!scope) return true;
  if (!scope.endsWith(' models')) return model.includes(scope);
  return /\b(?:claude|gpt)\b/.test(scope) === /^(?:claude|gpt)-/.test(model);
}

export function paceOf({ minutes, percent, resetsAt }: UsageWindow, now = Date.now()): Pace | undefined {
  if (resetsAt === undefined || resetsAt <= now || percent >= 100 || minutes <= 0) return undefined;
  const left = (resetsAt - now) / (minutes * 60_000);
  const elapsed = clampPercent(Math.round((1 - left) * 100));
  return { elapsed, ahead: percent > elapsed + PACE_SLACK };
}

/** The agents of this computer that have a usage to show, or should have one. */
export function agentsHere({ providers, devices, thisMacId }: AgentsStatus): AgentHere[] {
  if (!providers) return [];
  const usage = devices.find(({ deviceId }) => deviceId === thisMacId)?.usage;
  const known: ConversationAgent[] = ['claude', 'codex', ...Object.keys(providers).filter(isAcpProvider)];
  return known.flatMap((provider): AgentHere[] => {
    const agent = providers[provider];
    if (!agent || agent.missing || agent.paused || agent.signedIn === false) return [];
    const lead = menuWindow(usage?.[provider]);
    if (lead) return [{ provider, lead }];
    return isConnected(agent) ? [{ provider }] : [];
  });
}
