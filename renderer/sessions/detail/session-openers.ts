/** What a session's screens ask of the window around them. */
import type { SessionRun } from '../../../main/agents/automations/automation.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { Route } from '../../../main/shell/windows/window-tabs.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { Back } from '../../kit/detail-head/way-back.ts';
import type { Elsewhere } from '../../kit/platform.ts';
import type { RecipientPick } from '../../kit/threads/recipients.ts';

export type SessionPaneItem = { kind: 'todo'; todo: LibraryTodo } | { kind: 'automation'; run: SessionRun };

/** What stands open beside the session, and how to open something there. */
export interface Beside {
  open?: SessionPaneItem;
  onOpen: (item: SessionPaneItem) => void;
}

/** The detail stands in place of another view, and leads back there; or in a pane that can be closed. */
export interface DetailEdge {
  back?: Back;
  onClose?: () => void;
}

export interface SessionOpeners {
  onAsk?: (item: AskItem) => void;
  onSendTo?: (items: readonly AskItem[], pick: RecipientPick) => void;
  onHandTo?: (provider: ConversationProvider, item: AskItem) => void;
  onOpenElsewhere?: (route: Route, how: Elsewhere) => void;
  /** These sessions are gone. */
  onDeleted?: (ids: readonly string[]) => void;
}
