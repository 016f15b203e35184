/** The files of a conversation: what its agent produced, and what went up with its messages. */
import type { AgentTurn } from '../events/agent-turn.ts';
import type { TurnItem } from '../events/turn-item.ts';
import type { FileReference } from '../message/handed-context.ts';
import type { ConversationMessage } from '../message-list/conversation-message.ts';
import type { AgentOutput } from './agent-output.ts';
import { extensionOf } from './file-kinds.ts';
import { viewerFor } from './viewers.ts';

/** For the chips, previews and usage records of outputs. */
export type OutputKind = 'image' | 'pdf' | 'html' | 'audio' | 'video' | 'markdown' | 'csv' | 'code' | 'other';

export function outputKind({ name, mime }: Pick<AgentOutput, 'name' | 'mime'>): OutputKind {
  const viewer = viewerFor(name, mime);
  switch (viewer) {
    case 'sheet':
      return isPlainTable(name, mime) ? 'csv' : 'other';
    case 'text':
    case 'json':
      return 'code';
    case 'docx':
    case 'zip':
    case 'external':
      return 'other';
    default:
      return viewer;
  }
}

function isPlainTable(name: string, mime: string): boolean {
  return ['csv', 'tsv'].includes(extensionOf(name)) || /^text\/(?:csv|tab)/.test(mime);
}

export function hasPicture(kind: OutputKind): boolean {
  return kind === 'image' || kind === 'pdf';
}

export function turnOutputs(items: readonly TurnItem[] = []): AgentOutput[] {
  return items.filter((item) => item.type === 'output').map(({ output }) => output);
}

/** Undone changes took their files with them. */
export function liveOutputs({ items, undone }: AgentTurn): AgentOutput[] {
  return undone ? [] : turnOutputs(items);
}

/** The newest message's first; each turn's in its own order. */
export function conversationOutputs(messages: readonly ConversationMessage[]): AgentOutput[] {
  return messages
    .toReversed()
    .flatMap((message) => (message.kind === 'agent' ? liveOutputs(message.turn) : []));
}

export function conversationAttachments(messages: readonly ConversationMessage[]): FileReference[] {
  return messages.flatMap((message) =>
    message.kind === 'user' ? (message.attachments ?? []) : message.turn.items.flatMap(steeredFiles),
  );
}

function steeredFiles(item: TurnItem): FileReference[] {
  return (item.type === 'notice' && item.notice.message?.attachments) || [];
}

/** Whether a newer output, in a list that begins with the newest, has taken this one's place. */
export function isEarlierVersion(outputs: readonly AgentOutput[], { id, path }: AgentOutput): boolean {
  const newest = outputs.find((output) => output.path === path);
  return newest !== undefined && newest.id !== id;
}
