/** Which chat a page shows, where its draft is kept, and when its scroller starts over. */
import type { ChatRenamed } from '../../../main/chat/chat-turn.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { newTopicDraft, norivaDraftKey, unsentDraft } from '../../composer/draft/unsent-drafts.ts';
import type { NorivaViewProps } from './noriva-view-props.ts';

export interface ShownChat {
  /** Absent in a new topic, and while no main chat is known. */
  id?: string;
  /** Its id, else the topic that was asked for. */
  route?: string;
  record?: LibraryChat;
  isMain: boolean;
  /** It is the main chat, and in the window's middle. */
  isMainPage: boolean;
  isTopic: boolean;
  draftKey: string;
  /** Of a new topic that was begun in a pane. */
  draftId?: string;
}

export function shownChatOf(
  { topic, pane, draftOf }: Pick<NorivaViewProps, 'topic' | 'pane' | 'draftOf'>,
  chats: readonly LibraryChat[],
): ShownChat {
  const mainId = chats.find(({ main }) => main)?.id;
  const id = topic === 'new' ? undefined : (topic ?? (pane ? undefined : mainId));
  const route = id ?? topic;
  const isMain = id !== undefined && id === mainId;
  const isMainPage = isMain && !pane;
  const draftId = id === undefined && draftOf !== undefined ? unsentDraft(draftOf) : undefined;
  return {
    id,
    route,
    record: chats.find((chat) => chat.id === id),
    isMain,
    isMainPage,
    isTopic: topic === 'new' || (id !== undefined && !isMainPage),
    draftKey: draftId ? newTopicDraft(draftId) : norivaDraftKey(route),
    draftId,
  };
}

/** The stretch in which a scroller keeps its place. A new topic and the chat that it becomes are one. */
export interface PinScope {
  route?: string;
  key: number;
  /** The id under which it goes on: of the chat that a first message made, or the chat's lasting one. */
  assigned?: string;
}

export function scopeAt(scope: PinScope, route: string | undefined): PinScope {
  if (route === scope.route) return scope;
  return route !== undefined && route === scope.assigned
    ? { ...scope, route }
    : { route, key: scope.key + 1 };
}

/** `key` is the scope's when the message left: the user may have gone elsewhere since. */
export function withAssigned(scope: PinScope, key: number, assigned: string): PinScope {
  return scope.key === key ? { ...scope, assigned } : scope;
}

export function withRenamed(scope: PinScope, { from, to }: ChatRenamed): PinScope {
  return scope.route === from || scope.assigned === from ? { ...scope, assigned: to } : scope;
}
