/** What is sent to a contact, within what the core takes. */
import { normalizeLine, shortened } from '../../../main/base/values/text.ts';
import { MAX_NAME, MAX_SHARE_CONTEXT } from '../../../main/bridge/limits.ts';
import type { ShareDraft } from '../../../main/library/people/contact.ts';
import type { ShareSource } from './share-task-sheet.tsx';

/** As the user writes them. */
export interface TaskFields {
  title: string;
  message: string;
  /** Only where the source has one. */
  context?: string;
}

export type TaskDraft = Omit<ShareDraft, 'idempotencyKey'>;

/** Titles in the library may be longer than a task's. */
export function fieldsOf({ title, message = '', context }: ShareSource): TaskFields {
  return {
    title: shortened(normalizeLine(title), MAX_NAME),
    message: shortened(message, MAX_SHARE_CONTEXT),
    context: context && shortened(context, MAX_SHARE_CONTEXT),
  };
}

export function taskDraft(recipientPersonId: string, fields: TaskFields, source: ShareSource): TaskDraft {
  const { sourceSessionId, sourceSessionTitle, sourceTodoId, todo } = source;
  return {
    recipientPersonId,
    title: fields.title.trim(),
    message: fields.message.trim(),
    context: fields.context?.trim(),
    sourceSessionId,
    sourceSessionTitle: (sourceSessionTitle && shortened(sourceSessionTitle.trim(), MAX_NAME)) || undefined,
    sourceTodoId,
    todo,
  };
}

/** The same draft goes with the same key, so that a repeated try arrives once. */
export function createTaskKeys(newKey: () => string) {
  let last: { draft: string; key: string } | undefined;
  return (draft: TaskDraft): string => {
    const text = JSON.stringify(draft);
    if (last?.draft !== text) last = { draft: text, key: newKey() };
    return last.key;
  };
}
