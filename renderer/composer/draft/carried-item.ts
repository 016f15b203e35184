/** What a draft carries besides its words: files, and items of the library. */
import { present } from '../../../main/base/values/stored-values.ts';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import type { AgentSendFile, SendFile } from '../../../main/files/send-file.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';

interface Item<Kind extends string> {
  /** Unique within its draft; also the id of its pill. */
  id: string;
  kind: Kind;
  name: string;
}

export type CarriedItem =
  | (Item<'device'> & { path: string; mime: string; bytes: number; thumb?: string })
  | (Item<'pasted'> & { mime: string; bytes: number; data: Uint8Array; thumb?: string })
  | (Item<'library'> & { fileId: string; mime?: string; bytes?: number })
  /** A file of an earlier message, such as a withdrawn one. */
  | (Item<'sent'> & { attachmentId: string; mime: string; bytes: number })
  | (Item<'session'> & { sessionId: string })
  | (Item<'todo'> & { todoId: string })
  /** A file or folder of the agent's folder, which the words name. */
  | (Item<'mention'> & { path: string; mime?: string; bytes?: number });

/** A library item that a draft carries. */
export type HeldRef = ItemReference;

let itemsMade = 0;

export function stripId(): string {
  itemsMade += 1;
  return `strip-${itemsMade}`;
}

export function pickedId({ kind, id }: Pick<AskItem, 'kind' | 'id'>): string {
  return `asked:${kind}:${id}`;
}

/** The carried form of an item that is asked about. An automation has none. */
export function stripOf(target: AskItem): CarriedItem | undefined {
  const named = { id: pickedId(target), name: target.title };
  switch (target.kind) {
    case 'todo':
      return { ...named, kind: 'todo', todoId: target.id };
    case 'session':
      return { ...named, kind: 'session', sessionId: target.id };
    case 'file':
      return present<CarriedItem>({
        ...named,
        kind: 'library',
        fileId: target.id,
        mime: target.file?.mimeType,
        bytes: target.file?.size,
      });
    case 'automation':
      return undefined;
  }
}

export function carriedForms(picks: readonly AskItem[]): CarriedItem[] {
  return picks.flatMap((pick) => stripOf(pick) ?? []);
}

export function askTargetsOf(item: CarriedItem): AskItem[] {
  const held = heldRefOf(item);
  return held && held.kind !== 'file' ? [{ ...held, title: item.name }] : [];
}

export function heldRefOf(item: CarriedItem): HeldRef | undefined {
  if (item.kind === 'todo') return { kind: 'todo', id: item.todoId };
  if (item.kind === 'session') return { kind: 'session', id: item.sessionId };
  return item.kind === 'library' ? { kind: 'file', id: item.fileId } : undefined;
}

export function sameThing(one: CarriedItem, other: CarriedItem): boolean {
  return one.kind === other.kind && thingOf(one) === thingOf(other);
}

/** What tells an item from others of its kind. */
export function thingOf(item: CarriedItem): string {
  if (item.kind === 'device' || item.kind === 'mention') return item.path;
  if (item.kind === 'sent') return item.attachmentId;
  return heldRefOf(item)?.id ?? item.id;
}

export function isUpload({ kind }: CarriedItem): boolean {
  return kind === 'device' || kind === 'pasted' || kind === 'library' || kind === 'sent';
}

export function uploadCount(items: readonly CarriedItem[]): number {
  return items.filter(isUpload).length;
}

export function sendFiles(items: readonly CarriedItem[]): AgentSendFile[] {
  return items.flatMap((item) => fileOf(item) ?? []);
}

/** The files that have to go up, without those that went up with an earlier message. */
export function uploadFiles(items: readonly CarriedItem[]): SendFile[] {
  return sendFiles(items).filter((file) => file.kind !== 'sent');
}

function fileOf(item: CarriedItem): AgentSendFile | undefined {
  switch (item.kind) {
    case 'device':
      return { kind: 'path', path: item.path };
    case 'pasted':
      return { kind: 'pasted', name: item.name, mime: item.mime, bytes: item.data };
    case 'library':
      return { kind: 'library', fileId: item.fileId };
    case 'sent':
      return {
        kind: 'sent',
        file: { id: item.attachmentId, name: item.name, mime: item.mime, bytes: item.bytes },
      };
    default:
      return undefined;
  }
}
