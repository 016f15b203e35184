import {
  flagOf,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
  textsOf,
  unlessEmpty,
  wholeNumber,
} from '../../base/values/stored-values.ts';
import { type AgentOutput, toOutput } from '../files/agent-output.ts';
import { type SteeredMessage, steeredMessageOf, steeredWords } from '../message/steered-message.ts';
import { decisionOf, type RequestDecision } from './agent-request.ts';

export const ITEM_STATUSES = ['pending', 'in_progress', 'completed', 'failed', 'declined'] as const;
export type ItemStatus = (typeof ITEM_STATUSES)[number];

export const TOOL_KINDS = [
  'read',
  'edit',
  'delete',
  'move',
  'search',
  'execute',
  'fetch',
  'think',
  'other',
] as const;
export type ToolKind = (typeof TOOL_KINDS)[number];

export const NOTICE_CODES = [
  'usage_limit',
  'compacted',
  'retrying',
  'blocked',
  'background',
  'decision',
  'steered',
  'outside',
] as const;
export type NoticeCode = (typeof NOTICE_CODES)[number];

/** Items under these ids sum up the turn's file changes; they are no steps of their own. */
export const TURN_CHANGES_ITEM = 'turn-changes';
export const OUTSIDE_FILES_ITEM = 'outside-files';

export interface FileDiff {
  path: string;
  diff: string;
  added: number;
  removed: number;
  truncated?: true;
  new?: true;
  /** The file lies outside the shared folder. */
  outside?: true;
}

export type ToolContent = {
  text?: string;
  /** The last part of a command's output. */
  terminal?: { tail: string; exitCode?: number };
  diff?: FileDiff;
};

export interface ToolCall {
  toolKind: ToolKind;
  title: string;
  locations?: string[];
  content?: ToolContent[];
  /** What the tool's paths are relative to; the empty text is the shared folder itself. */
  folder?: string;
}

const ENTRY_STATUSES = ['pending', 'in_progress', 'completed'] as const;

export interface PlanEntry {
  content: string;
  status: (typeof ENTRY_STATUSES)[number];
  taskId?: string;
}

export interface TurnNotice {
  code: NoticeCode;
  text: string;
  resetsAt?: number;
  /** On "decision": how a request of the turn was settled. */
  decision?: RequestDecision;
  /** On "steered": the product AI, not the user, added the words. */
  author?: 'noriva';
  /** On "outside": the files that changed outside the shared folder. */
  files?: string[];
  /** On "steered": the message that went into the turn. */
  message?: SteeredMessage;
}

interface AnyItem {
  id: string;
  status: ItemStatus;
  /** The item under which this one is nested. */
  parentId?: string;
  /** Where in the reply's text it stands, in UTF-16 units; the start when absent. */
  replyAt?: number;
}

export type ToolItem = AnyItem & { type: 'tool'; tool: ToolCall };
export type PlanItem = AnyItem & { type: 'plan'; plan: { entries: PlanEntry[] } };
export type OutputItem = AnyItem & { type: 'output'; output: AgentOutput };
export type NoticeItem = AnyItem & { type: 'notice'; notice: TurnNotice };

/** One step, plan, produced file or notice inside a turn. */
export type TurnItem = ToolItem | PlanItem | OutputItem | NoticeItem;

export function toItem(value: unknown): TurnItem | undefined {
  const stored = recordOf(value);
  const id = textOf(stored.id);
  const status = oneOf(ITEM_STATUSES, stored.status);
  if (id === undefined || !status) return undefined;
  const parentId = textOf(stored.parentId);
  const replyAt = wholeNumber(stored.replyAt, 1);
  switch (stored.type) {
    case 'tool': {
      const tool = toolCall(recordOf(stored.tool));
      return tool && present<ToolItem>({ id, status, parentId, replyAt, type: 'tool', tool });
    }
    case 'plan': {
      const plan = planOf(recordOf(stored.plan));
      return plan && present<PlanItem>({ id, status, parentId, replyAt, type: 'plan', plan });
    }
    case 'output': {
      const output = toOutput(stored.output);
      return output && present<OutputItem>({ id, status, parentId, replyAt, type: 'output', output });
    }
    case 'notice': {
      const notice = noticeOf(recordOf(stored.notice));
      return notice && present<NoticeItem>({ id, status, parentId, replyAt, type: 'notice', notice });
    }
  }
}

function toolCall(tool: StoredRecord): ToolCall | undefined {
  const title = textOf(tool.title);
  if (title === undefined) return undefined;
  return present<ToolCall>({
    toolKind: oneOf(TOOL_KINDS, tool.toolKind) ?? 'other',
    title,
    locations: unlessEmpty(textsOf(tool.locations)),
    content: unlessEmpty(readAll(tool.content, toContent)),
    folder: textOf(tool.folder),
  });
}

/** The first form that fits: a text, the end of a command's output, or a changed file. */
export function toContent(value: unknown): ToolContent | undefined {
  const { text, terminal, diff } = recordOf(value);
  if (typeof text === 'string') return { text };
  const { tail, exitCode } = recordOf(terminal);
  if (typeof tail === 'string') return { terminal: present({ tail, exitCode: numberOf(exitCode) }) };
  const changed = fileDiff(recordOf(diff));
  return changed && { diff: changed };
}

function fileDiff(stored: StoredRecord): FileDiff | undefined {
  const path = textOf(stored.path);
  const diff = textOf(stored.diff);
  const added = numberOf(stored.added);
  const removed = numberOf(stored.removed);
  if (path === undefined || diff === undefined || added === undefined || removed === undefined) {
    return undefined;
  }
  return present<FileDiff>({
    path,
    diff,
    added,
    removed,
    truncated: flagOf(stored.truncated),
    new: flagOf(stored.new),
    outside: flagOf(stored.outside),
  });
}

function planOf({ entries }: StoredRecord): PlanItem['plan'] | undefined {
  return Array.isArray(entries) ? { entries: readAll(entries, toPlanEntry) } : undefined;
}

function toPlanEntry(value: unknown): PlanEntry | undefined {
  const entry = recordOf(value);
  const content = textOf(entry.content);
  if (content === undefined) return undefined;
  const status = oneOf(ENTRY_STATUSES, entry.status) ?? 'pending';
  return present<PlanEntry>({ content, status, taskId: textOf(entry.taskId) });
}

function noticeOf(stored: StoredRecord): TurnNotice | undefined {
  const code = oneOf(NOTICE_CODES, stored.code);
  const text = textOf(stored.text);
  if (!code || text === undefined) return undefined;
  const { files, message, author } = stored;
  const steered = code === 'steered';
  return present<TurnNotice>({
    code,
    text: steered ? steeredWords(text, recordOf(message).composition) : text,
    resetsAt: numberOf(stored.resetsAt),
    decision: code === 'decision' ? decisionOf(stored.decision) : undefined,
    author: steered && author === 'noriva' ? author : undefined,
    files: code === 'outside' && Array.isArray(files) ? textsOf(files) : undefined,
    message: steered ? steeredMessageOf(message) : undefined,
  });
}
