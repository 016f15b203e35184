/**
 * What is typed in a pane about an item keeps one draft key from the first keystroke, through the making of its chat,
 * to the chat's lasting id.
 */
import { uuidv7 } from '../../../main/base/identifiers.ts';

const draftOfItem = new Map<string, string>();
const draftOfChat = new Map<string, string>();

export function norivaDraftKey(topic?: string): string {
  if (topic === undefined) return 'noriva';
  const draftId = topicDraft(topic);
  return draftId ? newTopicDraft(draftId) : `noriva:${topic}`;
}

export function newTopicDraft(draftId: string): string {
  return `noriva-pane:new:${draftId}`;
}

export function unsentDraft(itemKey: string): string {
  const draftId = draftOfItem.get(itemKey) ?? uuidv7();
  draftOfItem.set(itemKey, draftId);
  return draftId;
}

export function topicDraft(chatId: string): string | undefined {
  return draftOfChat.get(chatId);
}

/** The draft has its chat. Answers the item that it was kept for, which starts a new one next time. */
export function draftNamed(draftId: string, chatId: string): string | undefined {
  draftOfChat.set(chatId, draftId);
  const itemKey = [...draftOfItem].find(([, kept]) => kept === draftId)?.[0];
  if (itemKey !== undefined) draftOfItem.delete(itemKey);
  return itemKey;
}

export function renameNamed(from: string, to: string) {
  const draftId = draftOfChat.get(from);
  if (draftId === undefined) return;
  draftOfChat.delete(from);
  draftOfChat.set(to, draftId);
}

export function forgetUnsentDrafts() {
  draftOfItem.clear();
  draftOfChat.clear();
}
