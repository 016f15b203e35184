import { createContext, use } from 'react';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import type { HandoffBrief } from '../../../main/library/transcript/handoff.ts';
import type { ChangesTarget } from '../../conversation/changes/changes-target.ts';
import type { ThreadChips } from '../../conversation/messages/threads/recipient-state.ts';
import { ThreadChipContext } from '../../conversation/messages/threads/thread-chip.tsx';
import type { Room } from '../../conversation/rooms/room.ts';
import { NO_ROOM } from '../../conversation/rooms/room.ts';
import type { TurnActions } from '../pane/sending/use-turn-actions.ts';

/** What all rows of a feed go by. Every one of them is drawn again when it changes, so it holds nothing that moves. */
export interface Feed {
  sessionId: string;
  provider: ConversationAgent;
  /** The agent's. */
  name: string;
  title: string;
  isMain: boolean;
  folder?: string;
  chatSessionId?: string;
  /** The name of the thread's computer, when that isn't this one. */
  elsewhere?: string;
  proposalsOn: boolean;
  /** Messages of other threads can be replied to. */
  writesToOthers: boolean;
  actions: TurnActions;
  openChanges?: (target: ChangesTarget) => void;
  onOpenThread?: (sessionId: string) => void;
  onOpenChat?: (chatId: string) => void;
}

export const FeedContext = createContext<Feed | undefined>(undefined);

/** The newest output of each path. */
export const MadeContext = createContext<ReadonlyMap<string, AgentOutput>>(new Map());

/** The briefs that went with hand-offs, by the user's words. */
export const BriefsContext = createContext<ReadonlyMap<string, HandoffBrief>>(new Map());

export function useFeed(): Feed {
  const feed = use(FeedContext);
  if (!feed) throw new Error('A row is drawn outside its feed.');
  return feed;
}

/** Who else is in the conversation. It changes with every message: for the smallest piece that shows it. */
export function useMembers(): ThreadChips & { room: Room } {
  const chips = use(ThreadChipContext);
  if (!chips) throw new Error('A row is drawn outside its feed.');
  return { ...chips, room: chips.room ?? NO_ROOM };
}

export function outputsLink({ sessionId, openChanges }: Pick<Feed, 'sessionId' | 'openChanges'>) {
  return (
    openChanges && {
      sessionId,
      onOpen: (outputId?: string) => openChanges({ sessionId, tab: 'files', outputId }),
    }
  );
}
