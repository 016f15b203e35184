/** The form in which the core keeps a window's tabs: where each one is, without its history. */
import {
  type Companion,
  MAIN_CHAT_ROUTE,
  type Route,
  type SavedTabs,
} from '../../../main/shell/windows/window-tabs.ts';
import type { BesideTarget } from './beside-target.ts';
import type { Page } from './page.ts';
import { MAIN_CHAT, type ShellView } from './shell-view.ts';
import { tabAt, type WindowTabs } from './window-tabs.ts';

export function fromSaved(saved?: SavedTabs): WindowTabs {
  if (!saved || saved.tabs.length === 0) return { tabs: [tabAt({ view: MAIN_CHAT })], active: 0 };
  const tabs = saved.tabs.map(({ route, title }) => tabAt(pageOf(route), title));
  return { tabs, active: saved.active < tabs.length ? saved.active : 0 };
}

export function toSaved({ tabs, active }: WindowTabs): SavedTabs {
  return {
    tabs: tabs.map(({ navigation: { page }, title }) => ({
      route: savedRoute(page),
      ...(title && { title }),
    })),
    active,
  };
}

/** Settings aren't kept: the tab comes back at the page that they return to. */
function savedRoute({ view, companion }: Page): Route {
  return routeOf(view.back ?? view, companion) ?? MAIN_CHAT_ROUTE;
}

export function routeOf(view: ShellView, companion?: BesideTarget): Route | undefined {
  const { section, selectedId, conversationId, topic } = view;
  if (section === 'settings') return undefined;
  const kept = companion && keptCompanion(companion);
  return {
    section,
    ...(section === 'noriva' ? chatRoute(conversationId, topic) : selectedId && { selectedId }),
    ...(kept && { companion: kept }),
  };
}

function chatRoute(conversationId: string | undefined, topic: string | undefined): Partial<Route> {
  if (conversationId) return { conversationId };
  return topic && topic !== 'new' ? { topic } : {};
}

/** What comes back beside a page: only conversations, without what was open in them. */
export function keptCompanion(target: BesideTarget): Companion | undefined {
  if ('id' in target) {
    const { id, anchor, about } = target;
    return { id, anchor, ...(about && { about }) };
  }
  if (!('topic' in target)) return undefined;
  const { topic, about } = target;
  return { topic, ...(about && { about }) };
}

export function viewOf(route: Route = MAIN_CHAT_ROUTE): ShellView {
  const { section, selectedId, conversationId, topic } = route;
  return {
    section,
    ...(selectedId && { selectedId }),
    ...(conversationId ? { conversationId } : topic && { topic }),
  };
}

export function pageOf(route?: Route): Page {
  const view = viewOf(route);
  return route?.companion ? { view, companion: route.companion } : { view };
}
