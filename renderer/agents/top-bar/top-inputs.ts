import type { ReactNode } from 'react';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import type { About, Parent } from '../../kit/detail-head/way-back.ts';
import type { Companion } from '../pane/pane-inputs.ts';

/** What the bar says of a conversation, and what can be done from it. */
export interface TopValues {
  title?: string;
  subtitle?: string;
  /** Its name, or a `FolderMenu`. */
  folder?: ReactNode;
  /** The tooltip of the line that holds the subtitle. */
  where?: string;
  chip?: ReactNode;
  columnToggle?: ReactNode;
  tabs?: ReactNode;
  /** Whether the menu has Stop at all, as it has unless this says no. It is greyed without `onStop`. */
  stoppable?: boolean;
  onStop?: () => void;
  openInApp?: { label: string; onOpen: () => void };
  /** The conversation runs a step of a plan that failed or was stopped. */
  step?: {
    retry: () => void;
    change: readonly { provider: ConversationAgent; onPick: () => void }[];
  };
  onSetMain?: () => void;
  onDelete?: () => void;
}

export interface ConversationTopProps {
  /** Absent while there is no conversation to show. */
  top?: TopValues;
  companion?: Companion;
  /** Where the user came from. */
  origin?: Parent;
  /** The chat or thread that started the conversation. */
  parent?: Parent;
  fromTodo?: About;
}
