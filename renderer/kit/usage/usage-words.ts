/** What is said of a limit, and what a line of usage holds. */
import type { AgentUsage, UsageWindow } from '../../../main/agents/computer/agents-status.ts';
import { formatUntil } from '../formats/time.ts';
import type { MarkedProvider } from '../marks/agent-mark.tsx';
import { t } from '../translator.ts';
import type { AiUsageState } from './ai-usage.ts';
import { hintWindow, type Pace, paceOf } from './usage-windows.ts';

export interface UsageLineFields {
  title: string;
  mark?: MarkedProvider;
  percent: number;
  resetsAt?: number;
  status?: string;
  note?: string;
  pace?: Pace;
  /** For a menu: the time of the reset stands without its words. */
  compact?: boolean;
}

const HOUR_MINUTES = 60;
const DAY_MINUTES = 24 * HOUR_MINUTES;
const WEEK_MINUTES = 7 * DAY_MINUTES;

/** How long a limit counts: as a `name`, "5 hours"; before the word "limit", "5-hour". */
export function lengthWords(minutes: number, kind: 'name' | 'limit'): string {
  const start = kind === 'name' ? 'agents.usage.' : 'agents.usage.limit-';
  if (minutes === WEEK_MINUTES) return t(`${start}week`);
  if (minutes % DAY_MINUTES === 0) return t(`${start}days`, { count: minutes / DAY_MINUTES });
  if (minutes % HOUR_MINUTES === 0) return t(`${start}hours`, { count: minutes / HOUR_MINUTES });
  return t(`${start}minutes`, { count: minutes });
}

export function windowName({ minutes, scope }: UsageWindow): string {
  const window = lengthWords(minutes, 'name');
  return scope ? t('agents.usage.scoped', { window, scope }) : window;
}

export function windowStatus({ percent, resetsAt }: UsageWindow): string {
  return resetsAt === undefined
    ? t('agents.usage.used', { percent })
    : t('agents.usage.used-resets', { percent, when: formatUntil(resetsAt) });
}

export function planLabel({ plan = '' }: AgentUsage): string | undefined {
  const words = plan.replace(/[_-]+/g, ' ').trim();
  return words ? words.charAt(0).toUpperCase() + words.slice(1) : undefined;
}

/** Where an agent is chosen: only once a limit is near. */
export function usageHint(usage: AgentUsage | undefined, now = Date.now()): string | undefined {
  const near = hintWindow(usage, now);
  if (!near) return undefined;
  const { minutes, scope, percent, resetsAt } = near;
  const length = lengthWords(minutes, 'limit');
  const window = scope ? t('agents.usage.limit-scoped', { scope, window: length }) : length;
  return resetsAt === undefined
    ? t('agents.usage.hint-no-reset', { percent, window })
    : t('agents.usage.hint', { percent, window, when: formatUntil(resetsAt, now) });
}

export function windowLine(window: UsageWindow, title: string, named = false): UsageLineFields {
  const { percent, resetsAt } = window;
  return {
    title: named ? `${title} · ${windowName(window)}` : title,
    percent,
    resetsAt,
    pace: paceOf(window),
    note: percent >= 100 ? t('agents.usage.used-up') : undefined,
    compact: named,
  };
}

export function weekLine({ usedUp, ...week }: AiUsageState): UsageLineFields {
  const percent = usedUp ? 100 : week.percent;
  const resetsAt = usedUp?.resetsAt ?? week.weekResetsAt;
  return {
    title: t('proposals.usage.week-title'),
    percent,
    resetsAt,
    pace: paceOf({ minutes: WEEK_MINUTES, percent, resetsAt }),
    status: usedUp && t('proposals.usage.used-up-line'),
  };
}

/** The week as it stands among the agents' lines. */
export function norivaRow(state: AiUsageState): UsageLineFields {
  return {
    ...weekLine(state),
    title: `${t('proposals.usage.title')} · ${t('proposals.usage.this-week')}`,
    mark: 'noriva',
    note: state.usedUp && t('agents.usage.used-up'),
    status: undefined,
    compact: true,
  };
}
