/** A stored to-do row as pages see it. */

import { t } from '../../../../catalogs/app-language.ts';
import type { TodoRecord } from '../../../account/back-end/todos.ts';
import {
  filledText,
  flagOf,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  spokenText,
  textOf,
  unlessEmpty,
} from '../../../base/values/stored-values.ts';
import type { FileReference } from '../../../conversation/message/handed-context.ts';
import { proposalOf, proposalRunOf } from '../../../conversation/proposals/proposals.ts';
import {
  isConversationAgent,
  isConversationProvider,
} from '../../../conversation/threads/agent-providers.ts';
import type { LibraryTodo } from '../../todos/todo.ts';
import { completedAt } from '../../todos/todo-completion.ts';
import { todoFieldsOf } from '../../todos/todo-fields.ts';
import { ownerInfoOf } from '../../todos/todo-owner.ts';
import { preview } from './preview.ts';

/**
 * Counted in UTF-16 units, with the closing ellipsis included.
 */
export const PREVIEW_CHARS = 160;

/**
 * The waits that `runWaitingOn` lets through. `waitReason` keeps other text too, so `someone`
 * appears there and not in `runWaitingOn`.
 */
const RUN_WAITS = ['user', 'noriva', 'computer', 'quota'] as const;

/**
 * `note` is taken out of the payload's fields because it is shown only as the shortened preview,
 * where it goes before `message`. The remaining fields are spread last, so one with the same name
 * as a field above would replace it. `executionQueued` is always a boolean, while undefined fields
 * are left out.
 */
export function mapTodo(row: TodoRecord, sourceTitle?: string): LibraryTodo {
  const payload = recordOf(row.payload);
  const metadata = recordOf(row.metadata);
  const execution = recordOf(metadata.execution);
  const { note, ...fields } = todoFieldsOf(payload);
  return present<LibraryTodo>({
    id: row.id,
    parentId: filledText(metadata.parent),
    type: filledText(row.type),
    title: filledText(row.title) ?? t('ui.untitled'),
    state: filledText(row.state),
    isRefused: flagOf(row.isRefused),
    executionQueued: row.executionQueued === true,
    executionSessionId: filledText(row.executionSessionId),
    chatAgent: isConversationProvider(row.chatAgent) ? row.chatAgent : undefined,
    lastOutcome: filledText(execution.last_outcome),
    unverifiedSeen: (execution.last_outcome === 'unknown' && isUnverifiedSeen(metadata)) || undefined,
    waitReason: filledText(execution.waiting_on),
    handedTo: isConversationAgent(execution.handed_to) ? execution.handed_to : undefined,
    sortOrder: numberOf(row.sortOrder),
    attachments: unlessEmpty(todoAttachmentsOf(payload.attachments)),
    shareWith: row.type === 'share' ? spokenText(payload.recipient_hint) : undefined,
    preview: preview(note ?? spokenText(payload.message), PREVIEW_CHARS),
    sourceSessionId: filledText(row.sourceSessionId),
    sourceTitle,
    ownerInfo: ownerInfoOf(row),
    extractedBy: filledText(metadata.extracted_by),
    createdAt: filledText(row.createdAt),
    updatedAt: filledText(row.updatedAt),
    completedAt: row.state === 'done' ? completedAt(row) : undefined,
    proposal: proposalOf(metadata.proposal),
    proposalRun: proposalRunOf(metadata.proposal_run),
    runWaitingOn: oneOf(RUN_WAITS, execution.waiting_on),
    waitingOn: pendingQuestionOf(row),
    ...fields,
  });
}

/**
 * An attachment is kept only when all four fields have the right type; one with `bytes: '3'` is
 * dropped without affecting its neighbours. Each reference is built anew from those four fields,
 * so other stored properties do not reach pages.
 */
export function todoAttachmentsOf(value: unknown): FileReference[] {
  return readAll(value, (entry) => {
    const { id, name, mime, bytes: stored } = recordOf(entry);
    const bytes = numberOf(stored);
    const isNamed = typeof id === 'string' && typeof name === 'string' && typeof mime === 'string';
    return isNamed && bytes !== undefined ? { id, name, mime, bytes } : undefined;
  });
}

/** Which run of a to-do its metadata tells of; null before the back end numbered them. */
export function releaseOf(metadata: unknown): string | null {
  // Gives null and not undefined when no generation is stored, which isUnverifiedSeen relies on to
  // tell an unnumbered run from a missing mark.
  return textOf(recordOf(metadata).dispatch_generation) || null;
}

/**
 * The mark holds for one run: seen `1` with generation `2` is unseen again. A stored null matches
 * a run without a number, but an absent mark is undefined and does not.
 */
function isUnverifiedSeen(metadata: StoredRecord): boolean {
  return metadata.unverified_seen === releaseOf(metadata);
}

/**
 * The question stays in the row after it is answered, so the status decides whether it is shown.
 */
function pendingQuestionOf(row: TodoRecord): string | undefined {
  const { status, ask } = recordOf(row.ask);
  return status === 'pending' ? spokenText(recordOf(ask).prompt) : undefined;
}
