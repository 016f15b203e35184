import { t } from '../../../catalogs/app-language.ts';
import { present } from '../../base/values/stored-values.ts';
import type { RequestDecision } from '../events/agent-request.ts';
import {
  type FileDiff,
  type ItemStatus,
  type NoticeItem,
  OUTSIDE_FILES_ITEM,
  type PlanEntry,
  type PlanItem,
  type ToolItem,
  type ToolKind,
  TURN_CHANGES_ITEM,
  type TurnItem,
} from '../events/turn-item.ts';
import type { SteeredMessage } from '../message/steered-message.ts';

export type StepStatus = 'pending' | 'running' | 'done' | 'failed' | 'declined';
export type StepKind = 'read' | 'edit' | 'search' | 'command' | 'web' | 'other';

export interface StepFile {
  /** As the title writes it. */
  shown: string;
  /** Relative to the tool's folder. */
  path: string;
  /** Relative to the conversation's shared folder. */
  inShared: string;
}

/** One row under a reply, whether an agent's or the product AI's. */
export interface ReplyStep {
  id: string;
  title: string;
  detail?: string;
  status: StepStatus;
  kind?: StepKind;
  parentId?: string;
  file?: StepFile;
  /** The plan, while it isn't completed. */
  entries?: PlanEntry[];
  message?: SteeredMessage;
  /** When a steered message was sent, and when the reply took it. */
  at?: string;
  takenAt?: string;
  ring?: true;
  /** How much of the reply came before the steered message was taken. */
  replyAt?: number;
  /** Words that the user steered into the turn. */
  you?: true;
  /** Takes back what the product AI did to a file on a computer. */
  undo?: { deviceId: string; checkpointId: string; path: string; created?: true };
  connectorSlugs?: string[];
  toolNames?: string[];
}

const STEP_KIND: Record<ToolKind, StepKind> = {
  read: 'read',
  edit: 'edit',
  delete: 'edit',
  move: 'edit',
  search: 'search',
  execute: 'command',
  fetch: 'web',
  think: 'other',
  other: 'other',
};

const STATUS: Record<ItemStatus, StepStatus> = {
  pending: 'running',
  in_progress: 'running',
  completed: 'done',
  failed: 'failed',
  declined: 'declined',
};

export function itemSteps(items: readonly TurnItem[]): ReplyStep[] {
  return items.flatMap((item) => stepOf(item) ?? []);
}

/** An unchanged item is the same record from read to read. So is its step, then, and its row isn't drawn again. */
const stepsOfItems = new WeakMap<TurnItem, ReplyStep | undefined>();

/** The row of a turn's item. Produced files and the sums of changes are drawn elsewhere. */
export function stepOf(item: TurnItem): ReplyStep | undefined {
  if (!stepsOfItems.has(item)) stepsOfItems.set(item, madeStep(item));
  return stepsOfItems.get(item);
}

function madeStep(item: TurnItem): ReplyStep | undefined {
  if (item.id === TURN_CHANGES_ITEM || item.id === OUTSIDE_FILES_ITEM) return undefined;
  switch (item.type) {
    case 'tool':
      return toolStep(item);
    case 'plan':
      return planStep(item);
    case 'notice':
      return noticeStep(item);
    case 'output':
      return undefined;
  }
}

function toolStep({ id, parentId, status, tool }: ToolItem): ReplyStep {
  const kind = STEP_KIND[tool.toolKind];
  const [first, ...others] = tool.locations ?? [];
  const diffs = (tool.content ?? []).flatMap(({ diff }) => diff ?? []);
  return present<ReplyStep>({
    id,
    title: tool.title,
    detail:
      first && !namesPlaces(tool.title, first, others.length) ? placesText(first, others.length) : undefined,
    status: STATUS[status],
    kind,
    parentId,
    file: stepFile(kind, tool.title, diffs, tool.folder),
  });
}

/** Agents write their titles in English, and may end them with the places. */
function namesPlaces(title: string, first: string, others: number): boolean {
  return title.endsWith(others > 0 ? `${first} and ${others} more` : first);
}

function placesText(first: string, others: number): string {
  return others > 0 ? t('agent.step.places', { first, count: others }) : first;
}

function planStep({ id, parentId, status, plan: { entries } }: PlanItem): ReplyStep {
  const completed = entries.filter((entry) => entry.status === 'completed').length;
  return present<ReplyStep>({
    id,
    title: t('agent.step.plan'),
    detail: t('proposals.plan.done-of', { done: completed, count: entries.length }),
    status: STATUS[status],
    kind: 'other',
    parentId,
    entries: status === 'completed' ? undefined : entries,
  });
}

function noticeStep({ id, parentId, status, notice }: NoticeItem): ReplyStep {
  const { code, text, decision, message } = notice;
  if (decision) return present<ReplyStep>({ id, ...decisionRow(text, decision), parentId });
  if (code !== 'steered') return present<ReplyStep>({ id, title: text, status: STATUS[status], parentId });
  const pending = status === 'pending';
  const step = steeredStep({ id, text, pending, message, ring: message?.ring });
  return present<ReplyStep>({ ...step, status: pending ? 'pending' : STATUS[status], parentId });
}

const GRANT_TITLE = {
  conversation: 'agent.decided.allowed-conversation',
  rule: 'agent.decided.allowed-always',
} as const;
const SURFACE = {
  mac: undefined,
  phone: 'agent.decided.on-phone',
  voice: 'agent.decided.by-voice',
  agent: 'agent.decided.in-agent',
} as const;
const DECLINED = ['denied', 'sent_back', 'not_answered'];

/** What was decided about a request of the turn, in place of the notice's own text where that says less. */
export function decisionRow(
  text: string,
  { outcome, answers = {}, grant, note, surface }: RequestDecision,
): Pick<ReplyStep, 'title' | 'detail' | 'status'> {
  const chosen = Object.values(answers).flat();
  const place = surface && SURFACE[surface];
  const details = [outcome === 'sent_back' ? note : undefined, place && t(place)].filter(Boolean);
  const granted = outcome === 'allowed' && grant ? t(GRANT_TITLE[grant]) : text;
  return present({
    title: outcome === 'answered' && chosen.length > 0 ? chosenText(chosen) : granted,
    detail: details.join(' · ') || undefined,
    status: DECLINED.includes(outcome) ? 'declined' : 'done',
  });
}

/** What was picked among the answers to questions, at least one. */
export function chosenText(chosen: readonly string[]): string {
  const choice = chosen.reduce((first, second) => t('agent.decided.both', { first, second }));
  return t('agent.decided.chosen', { choice });
}

/** The id of the row of words steered into a reply of the product AI. */
export function steerStepId(taskId: string): string {
  return `steer-${taskId}`;
}

interface SteeredWords {
  id: string;
  text: string;
  pending: boolean;
  message?: SteeredMessage;
  /** The message's own time when absent. */
  at?: string;
  ring?: boolean;
  takenAt?: string;
  replyAt?: number;
}

export function steeredStep({
  id,
  text,
  pending,
  message,
  at,
  ring,
  takenAt,
  replyAt,
}: SteeredWords): ReplyStep {
  return present<ReplyStep>({
    id,
    title: text,
    message,
    at: at ?? message?.at,
    ring: ring ? true : undefined,
    takenAt,
    replyAt,
    status: pending ? 'pending' : 'done',
    you: true,
  });
}

const FILE_VERBS = ['Read', 'Edited', 'Created', 'Changed'];

/** The one file that a read or edit row names, when it surely lies in the shared folder. */
export function stepFile(
  kind: StepKind,
  title: string,
  diffs: readonly Pick<FileDiff, 'path' | 'outside'>[] = [],
  folder?: string,
): StepFile | undefined {
  if ((kind !== 'read' && kind !== 'edit') || folder === undefined) return undefined;
  const root = folder === '' ? '' : inFolder(folder);
  const space = title.indexOf(' ');
  const shown = title.slice(space + 1).trim();
  if (root === undefined || space < 0 || !FILE_VERBS.includes(title.slice(0, space)) || !shown)
    return undefined;
  const path = diffs.length > 0 ? changedPath(diffs) : writtenPath(shown);
  return path === undefined ? undefined : { shown, path, inShared: root ? `${root}/${path}` : path };
}

function changedPath(diffs: readonly Pick<FileDiff, 'path' | 'outside'>[]): string | undefined {
  const [first] = diffs;
  const isOne = diffs.every(({ path, outside }) => path === first?.path && !outside);
  return first && isOne ? inFolder(first.path) : undefined;
}

/** A title without a separator names a file that could be anywhere; one with an arrow names a move. */
function writtenPath(shown: string): string | undefined {
  const isPath = /[/\\]/.test(shown) && !shown.startsWith('…') && !shown.includes(' → ');
  return isPath ? inFolder(shown) : undefined;
}

/** The path with plain separators, when it leads nowhere but into the folder. */
function inFolder(path: string): string | undefined {
  const parts = path.split(/[/\\]/).filter((part) => part !== '.');
  const plain = parts.join('/');
  // Without its dots, since ".//etc" is "/etc" then.
  const isAbsolute = /^(?:[/~]|[A-Za-z][A-Za-z0-9+.-]*:)/.test(plain);
  return isAbsolute || parts.includes('..') || !parts.at(-1) ? undefined : plain;
}

/** The kind of the step that a turn is on: of the last row that still runs. */
export function runningStep(items: readonly TurnItem[]): StepKind | undefined {
  for (const item of items.toReversed()) {
    const step = stepOf(item);
    if (step?.status === 'running') return step.kind;
  }
}
