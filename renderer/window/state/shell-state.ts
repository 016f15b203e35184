/** What a window knows beyond its tabs. It lives as long as somebody is signed in there, and is never saved. */
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { LiveTab } from '../../../main/shell/windows/window-tabs.ts';
import { createStore, type Store } from '../../kit/data/store.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { AskedThread } from '../../kit/threads/asked-threads.ts';

export type NamedTodo = Pick<LibraryTodo, 'id' | 'title'>;

export interface ShellState {
  searching?: boolean;
  /** The sheet that connects this computer is open. */
  settingUp?: boolean;
  /** Rises when the settings are to begin afresh, although they may be shown already. */
  settingsVisit: number;
  /** Why the last start or deletion failed; the sidebar says it. */
  agentsError?: string;
  ringFailed?: boolean;

  /** Waits for the user's word. */
  rerun?: Rerun;
  deleting?: DeletedThread;

  asked: readonly AskedThread[];
  /** Hidden from the moment that they are confirmed. */
  deleted: ReadonlySet<string>;
  startedHere: ReadonlySet<string>;

  /** Requests to a screen, which takes them back once it has done as asked. */
  showNeedsYou?: boolean;
  showPlan?: { id: string; sessionId: string };
  livePanelRequest?: LiveTab;
  /** What a screen shows just now: the chat beside it offers it for the next message. */
  shownItem?: AskItem;
}

/** A run that may already have done some of its work. */
export interface Rerun {
  todo: NamedTodo;
  generation: string | null;
  agentSessionId?: string;
}

export interface DeletedThread {
  sessionId: string;
  title: string;
  /** Its work may still finish, or stops with it. */
  continues?: boolean;
  running?: boolean;
}

type Changes = Partial<ShellState>;

export interface ShellStore extends Store<ShellState> {
  change: (changes: Changes | ((state: ShellState) => Changes)) => void;
}

export function createShellStore(): ShellStore {
  const store = createStore<ShellState>({
    settingsVisit: 0,
    asked: [],
    deleted: new Set(),
    startedHere: new Set(),
  });
  return {
    ...store,
    change(how) {
      const state = store.get();
      const changes = typeof how === 'function' ? how(state) : how;
      const before = new Map(Object.entries(state));
      if (Object.entries(changes).some(([name, value]) => before.get(name) !== value)) {
        store.set({ ...state, ...changes });
      }
    },
  };
}
