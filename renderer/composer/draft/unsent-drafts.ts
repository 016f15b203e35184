/**
 * What is typed in a pane about an item keeps one draft key from the first keystroke, through the making of its chat,
 * to the chat's lasting id.
 */
import { uuidv7 } from '../../../main/base/identifiers.ts';

const draftOfItem = new Map<string, string>();
const draftOfChat = new Map<string, string>();

const NEW_TOPIC = 'noriva-pane:new:';

export function norivaDraftKey(topic?: string): string {
  if (topic === undefined) return 'noriva';
  const draftId = topicDraft(topic);
  return draftId ? newTopicDraft(draftId) : `noriva:${topic}`;
}

export function newTopicDraft(draftId: string): string {
  return NEW_TOPIC + draftId;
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
  const itemKey = keyOf(draftId, draftOfItem);
  if (itemKey !== undefined) draftOfItem.delete(itemKey);
  return itemKey;
}

export function renameNamed(from: string, to: string) {
  const draftId = draftOfChat.get(from);
  if (draftId === undefined) return;
  draftOfChat.delete(from);
  draftOfChat.set(to, draftId);
}

/** What leads back to a draft that has an id of its own. */
export interface DraftOwner {
  item?: string;
  chat?: string;
}

export function ownerOfDraft(draftKey: string): DraftOwner | undefined {
  if (!draftKey.startsWith(NEW_TOPIC)) return undefined;
  const draftId = draftKey.slice(NEW_TOPIC.length);
  const chat = keyOf(draftId, draftOfChat);
  return chat === undefined ? { item: keyOf(draftId, draftOfItem) } : { chat };
}

export function restoreOwner(draftKey: string, { item, chat }: DraftOwner) {
  const draftId = draftKey.slice(NEW_TOPIC.length);
  if (item !== undefined) draftOfItem.set(item, draftId);
  if (chat !== undefined) draftOfChat.set(chat, draftId);
}

/** The key under which this page has what is written in the place of a draft that another has kept. */
export function standingKey(draftKey: string, owner?: DraftOwner): string {
  const draftId = owner?.item === undefined ? undefined : draftOfItem.get(owner.item);
  if (draftId !== undefined) return newTopicDraft(draftId);
  const chat = owner ? owner.chat : /^noriva:(.*)/.exec(draftKey)?.[1];
  return chat === undefined ? draftKey : norivaDraftKey(chat);
}

function keyOf(draftId: string, drafts: ReadonlyMap<string, string>): string | undefined {
  return [...drafts].find(([, kept]) => kept === draftId)?.[0];
}

export function forgetUnsentDrafts() {
  draftOfItem.clear();
  draftOfChat.clear();
}
