/** What the window has at hand wherever it gives a screen its place. */
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { CoreStatus } from '../../../main/agents/daemon/core-status.ts';
import type { WindowActions } from '../actions/window-actions.ts';
import type { Navigation } from '../navigation/history.ts';
import type { ShellState } from '../state/shell-state.ts';
import type { WindowLists } from '../state/use-window-lists.ts';

export interface Place {
  /** Of the tab in front. */
  navigation: Navigation;
  actions: WindowActions;
  lists: WindowLists;
  state: ShellState;
  /** Why a change failed whose screen is gone; the sidebar says it. */
  lateFailure: string | undefined;
  core: CoreStatus | undefined;
  agents: AgentsView;
}
