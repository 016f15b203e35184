import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { askMessage } from '../../../main/conversation/message/reference-tokens.ts';
import { askTargetsOf, type CarriedItem, uploadFiles } from '../../composer/draft/carried-item.ts';
import { t } from '../../kit/translator.ts';
import { onlyToItsOwnThread } from './files-option.ts';

export interface NorivaMessage {
  message: string;
  uploadedIds: readonly string[];
  /** The chat whose folder holds the files. */
  sessionId?: string;
}

/**
 * Words and items as one text for the product AI, which knows items by their references. Files go up into the
 * chat's folder first; without a chat, one is reserved for them under `key`.
 */
export async function norivaMessage(
  api: Pick<BridgeObject, 'files'>,
  words: string,
  items: readonly CarriedItem[],
  chatId?: string,
  key?: string,
): Promise<NorivaMessage> {
  if (items.some(({ kind }) => kind === 'mention')) throw new Error(t('chat.mention-noriva-folder-file'));
  onlyToItsOwnThread(items);
  const files = uploadFiles(items);
  const { ids, sessionId } =
    files.length > 0 ? await api.files.attach(files, chatId, key) : { ids: [], sessionId: chatId };
  const references = [...items.flatMap(askTargetsOf), ...ids.map((id) => ({ kind: 'file', id }))];
  return { message: askMessage(references, words), uploadedIds: ids, sessionId: sessionId ?? chatId };
}
