/** A stored chat row as the chat list shows it, before the list adds what only it knows. */
import { filledText, present, spokenText, unlessEmpty } from '../../../base/values/stored-values.ts';
import {
  askSessionIdsOf,
  type SessionRecord,
  sessionTitle,
  threadPlaceOf,
} from '../../../conversation/events/session-record.ts';
import type { ItemReference } from '../../../conversation/message/item-reference.ts';
import { referencesIn } from '../../../conversation/message/reference-tokens.ts';
import type { LibraryChat } from '../library-chat.ts';
import { norivaTurnOf } from '../noriva-turn.ts';
import { mapSession } from './map-session.ts';
import { preview } from './preview.ts';

/** What is remembered of a chat's log, so that the list never has to read one. */
export interface ChatInfo {
  /** The row's `updateTime` when this was learnt. */
  updated: string;
  messages: boolean;
  /** The preview of the user's first message. */
  first?: string;
  /** Named anywhere in that message; never empty. */
  references?: ItemReference[];
}

/** `held` is the oldest message for the chat that still waits in the outbox. */
export function mapChat(row: SessionRecord, info?: ChatInfo, held?: string): LibraryChat {
  const { state } = row;
  const chat = present<Omit<LibraryChat, 'id'>>({
    title: titleOf(row, info, held),
    hasMessages: held !== undefined || info?.messages,
    references: info?.references ?? unlessEmpty(referencesIn(info?.first ?? held ?? '')),
    askSessionIds: unlessEmpty(askSessionIdsOf(state)),
    todoId: filledText(state?.inboxItemId),
    pickup: state?.pickup === 'proactive' ? 'proactive' : undefined,
    turn: norivaTurnOf(row),
  });
  return Object.assign(mapSession(row), chat, threadPlaceOf(row));
}

function titleOf(row: SessionRecord, info: ChatInfo | undefined, held: string | undefined): string {
  const said = spokenText(row.title) ? undefined : (info?.first ?? preview(held));
  return said ?? sessionTitle(row);
}
