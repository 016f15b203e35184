/**
 * What can be open beside the main column: a pane of its own, a tab of a chat's panel, or alone in the column's
 * place. Two targets with the same key are the same place, whatever else they say.
 */
import type { SessionRun } from '../../../main/agents/automations/automation.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { ChangesTarget } from '../../conversation/changes/changes-target.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { OpenedProposal } from '../../work/proposals/opened-proposal.ts';

export type BesideTarget =
  | ThreadTarget
  | TopicTarget
  | TodoTarget
  | { run: SessionRun }
  | ProposalTarget
  | SessionTarget
  | FileTarget
  | { changes: ChangesTarget };

/** An agent's conversation. */
export interface ThreadTarget {
  id: string;
  /** The id of the row or card that it was opened from. */
  anchor: string;
  about?: AskItem;
  /** What its changes column shows, while it does. */
  changes?: ChangesTarget;
}

/** A chat with the product AI; "new" until its first message. */
export interface TopicTarget {
  topic: string;
  about?: AskItem;
  /** Sent as soon as the chat is open. */
  question?: string;
  /** The card that the chat opens at. */
  card?: string;
  /** What its draft begins with. */
  asks?: readonly AskItem[];
}

export interface TodoTarget {
  todo: LibraryTodo;
}

export interface ProposalTarget {
  proposal: OpenedProposal;
}

export interface SessionTarget {
  session: string;
  atMs?: number;
}

export interface FileTarget {
  file: string;
}

export function itemKey({ kind, id }: Pick<AskItem, 'kind' | 'id'>): string {
  return `${kind}:${id}`;
}

/** All that a chat is about, in whatever order it was picked. The draft of a new one is kept under it. */
export function aboutKey({ about, asks = about ? [about] : [] }: TopicTarget): string {
  return asks.map(itemKey).sort().join(' ');
}

export const threadKey = (id: string) => `thread:${id}`;
export const topicKey = (topic: string) => `topic:${topic}`;
export const todoKey = (id: string) => `todo:${id}`;
export const sessionKey = (id: string) => `session:${id}`;
export const fileKey = (id: string) => `file:${id}`;

export function besideKey(target: BesideTarget): string {
  if ('id' in target) return threadKey(target.id);
  if ('topic' in target) return topicKey(target.topic);
  if ('todo' in target) return todoKey(target.todo.id);
  if ('run' in target) return `run:${target.run.taskId}`;
  if ('proposal' in target) return `proposal:${target.proposal.row.proposal_id}`;
  if ('session' in target) return sessionKey(target.session);
  if ('file' in target) return fileKey(target.file);
  return `changes:${target.changes.sessionId}`;
}

export function threadOf(target: BesideTarget | undefined): ThreadTarget | undefined {
  return target && 'id' in target ? target : undefined;
}

export function topicOf(target: BesideTarget | undefined): TopicTarget | undefined {
  return target && 'topic' in target ? target : undefined;
}

/** The changes that are open by themselves: a conversation may show its own. */
export function changesOf(target: BesideTarget | undefined): ChangesTarget | undefined {
  return target && !('id' in target) && 'changes' in target ? target.changes : undefined;
}

/** An item, not a conversation. */
export type DetailTarget = Exclude<BesideTarget, ThreadTarget | TopicTarget>;

export function isDetail(target: BesideTarget): target is DetailTarget {
  return !threadOf(target) && !topicOf(target);
}

/** A run and a list of changes only make sense beside what they belong to. */
export function standsAlone(target: BesideTarget): boolean {
  return !('run' in target) && !changesOf(target);
}

/** Tells whether a target shows one of these conversations. */
export function isChatOf(ids: readonly string[]): (target: BesideTarget) => boolean {
  return (target) => {
    if ('id' in target) return ids.includes(target.id);
    if ('topic' in target) return ids.includes(target.topic);
    return 'changes' in target && ids.includes(target.changes.sessionId);
  };
}

/** A chat about a to-do, or with an agent, takes the room of the to-do's own detail, so that the list stays. */
export function isListChat(section: string, companion: BesideTarget | undefined): boolean {
  const isAboutTodo = topicOf(companion)?.about?.kind === 'todo';
  return section === 'todos' && (isAboutTodo || threadOf(companion) !== undefined);
}
