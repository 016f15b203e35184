/** The tabs of a window, each with a history of its own. */
import { applyTabCommand, openAfter, type TabSet } from '../../../main/shell/windows/tab-set.ts';
import type { TabCommand } from '../../../main/shell/windows/window-tabs.ts';
import { t } from '../../kit/translator.ts';
import type { Navigation } from './history.ts';
import type { Page } from './page.ts';
import { withoutChats, withoutSessions as withoutSessionsIn } from './removals.ts';
import { MAIN_CHAT, type Section } from './shell-view.ts';

export interface WindowTab {
  /** Never given twice while the page lives: what comes of something begun in a tab finds that tab by it. */
  id: number;
  navigation: Navigation;
  /** What its page was called last. */
  title?: string;
}

export type WindowTabs = TabSet<WindowTab>;

let tabsMade = 0;

export function tabAt(page: Page, title?: string): WindowTab {
  tabsMade += 1;
  return { id: tabsMade, navigation: { page, back: [], forward: [] }, title };
}

export function applyCommand(tabs: WindowTabs, command: TabCommand): WindowTabs {
  return applyTabCommand(tabs, command, () => tabAt({ view: MAIN_CHAT }));
}

/** Beside the tab that is shown, and in front of it. */
export function openTab(tabs: WindowTabs, page: Page): WindowTabs {
  return openAfter(tabs, tabAt(page));
}

export function frontOf({ tabs, active }: WindowTabs): WindowTab {
  const front = tabs[active] ?? tabs[0];
  if (!front) throw new Error('A window has at least one tab.');
  return front;
}

type NavigationChange = (navigation: Navigation) => Navigation;

export function updateTab(tabs: WindowTabs, id: number, change: NavigationChange): WindowTabs {
  return withEvery(tabs, (tab) => (tab.id === id ? navigated(tab, change) : tab));
}

export function updateTabs(tabs: WindowTabs, change: NavigationChange): WindowTabs {
  return withEvery(tabs, (tab) => navigated(tab, change));
}

function navigated(tab: WindowTab, change: NavigationChange): WindowTab {
  const navigation = change(tab.navigation);
  return navigation === tab.navigation ? tab : { ...tab, navigation };
}

export function nameActive(tabs: WindowTabs, title: string): WindowTabs {
  const front = frontOf(tabs);
  return withEvery(tabs, (tab) => (tab === front && tab.title !== title ? { ...tab, title } : tab));
}

function withEvery(set: WindowTabs, change: (tab: WindowTab) => WindowTab): WindowTabs {
  const tabs = set.tabs.map(change);
  return tabs.every((tab, place) => tab === set.tabs[place]) ? set : { ...set, tabs };
}

export function withoutTopics(tabs: WindowTabs, ids: readonly string[]): WindowTabs {
  return withoutPages(tabs, (navigation) => withoutChats(navigation, ids));
}

export function withoutSessions(tabs: WindowTabs, ids: readonly string[]): WindowTabs {
  return withoutPages(tabs, (navigation) => withoutSessionsIn(navigation, ids));
}

/** A tab behind doesn't keep the name of what it no longer shows. The page in front says its own. */
function withoutPages(tabs: WindowTabs, change: NavigationChange): WindowTabs {
  const front = frontOf(tabs);
  return withEvery(tabs, (tab) => {
    const left = navigated(tab, change);
    const isSame = left.navigation.page.view === tab.navigation.page.view;
    return isSame || tab === front ? left : { ...left, title: undefined };
  });
}

export const SECTION_NAMES: Record<Section, string> = {
  noriva: t('tabs.noriva'),
  sessions: t('tabs.sessions'),
  todos: t('tabs.todos'),
  automations: t('tabs.automations'),
  files: t('tabs.files'),
  dictation: t('tabs.dictation'),
  ring: t('tabs.ring'),
  settings: t('tabs.settings'),
};

export function tabLabel({ title, navigation }: WindowTab): string {
  if (title) return title;
  const { section, conversationId, topic } = navigation.page.view;
  if (conversationId) return t('tabs.conversation');
  if (topic) return topic === 'new' ? t('tabs.new-topic') : t('tabs.topic');
  return SECTION_NAMES[section];
}
