/** The tab that the view of a live meeting is asked to show. The request waits for that view, and is used once. */
import type { LiveTab } from '../../../main/shell/windows/window-tabs.ts';
import { createStore } from '../../kit/data/store.ts';

export const askedTab = createStore<LiveTab | undefined>(undefined);

export function showLiveTab(request: LiveTab) {
  askedTab.set(request);
}

export function forgetLiveTab() {
  askedTab.set(undefined);
}
