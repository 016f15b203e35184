/**
 * The history of one tab. Nothing here changes its input, and what doesn't apply gives the same record back: the
 * window draws and saves only what is another record.
 */
import { type BesideTarget, besideKey, standsAlone } from './beside-target.ts';
import { hasKeyOf, keyOf, type Page, samePage, tabsOf, withoutTabs, withTabs } from './page.ts';
import { isChatView, type ShellView, samePlace, viewKey, viewOfBeside } from './shell-view.ts';

export interface Navigation {
  page: Page;
  /** Oldest first. */
  back: readonly Page[];
  /** Nearest first. */
  forward: readonly Page[];
}

export type PageChange = (page: Page) => Page;

const MOST_BACK = 50;

function push({ page: left, back }: Navigation, page: Page): Navigation {
  return { page, back: [...back, left].slice(-MOST_BACK), forward: [] };
}

function replace(navigation: Navigation, page: Page): Navigation {
  return withoutRepeat({ ...navigation, page });
}

/** Neither Back nor Forward leads to the page that is shown. */
export function withoutRepeat(navigation: Navigation): Navigation {
  const { page, back, forward } = navigation;
  const last = back.at(-1);
  const next = forward[0];
  const repeatsBack = last !== undefined && samePage(last, page);
  const repeatsForward = next !== undefined && samePage(next, page);
  if (!repeatsBack && !repeatsForward) return navigation;
  return {
    page,
    back: repeatsBack ? back.slice(0, -1) : back,
    forward: repeatsForward ? forward.slice(1) : forward,
  };
}

const isSettings = ({ view }: Page) => view.section === 'settings';

/** A start that failed is no place to come back to. */
const hasFailed = ({ view }: Page) => view.starting?.failure !== undefined;

/**
 * Leads to another page. Within a place it leaves no step: whoever clicks through a list goes back to before the list.
 */
export function go(navigation: Navigation, requested: Page): Navigation {
  const { page: current, back } = navigation;
  const page = withTabs(current, requested);
  if (isSettings(page) || isSettings(current) || samePlace(page.view, current.view)) {
    return replace(navigation, page);
  }
  return hasFailed(current) ? withoutRepeat({ page, back, forward: [] }) : push(navigation, page);
}

/** Leads to an item that was asked for by itself: within a place it leaves a step for each. */
export function jump(navigation: Navigation, requested: Page): Navigation {
  const { view } = navigation.page;
  if (view.section === 'settings' || !samePlace(requested.view, view)) return go(navigation, requested);
  if (requested.view.selectedId === view.selectedId) return navigation;
  return push(navigation, withTabs(navigation.page, requested));
}

/** Leaves a step unless nothing else is shown. */
export function open(navigation: Navigation, requested: Page): Navigation {
  const { page: current } = navigation;
  const page = withTabs(current, requested);
  const isShown =
    samePlace(page.view, current.view) &&
    page.view.selectedId === current.view.selectedId &&
    keyOf(page.companion) === keyOf(current.companion);
  return isShown ? navigation : push(navigation, page);
}

/** A step within what is open beside the page. */
export function openInPane(navigation: Navigation, change: PageChange): Navigation {
  return push(navigation, withTabs(navigation.page, change(navigation.page)));
}

/** Changes the page that is shown, without a step. */
export function update(navigation: Navigation, change: PageChange): Navigation {
  const { page: current } = navigation;
  const changed = change(current);
  const page = changed === current ? current : withTabs(current, changed, true);
  return page === current ? navigation : replace(navigation, page);
}

/** Changes every page, where it changes any. */
export function updateEvery(navigation: Navigation, change: PageChange): Navigation {
  const changed = changeEvery(navigation, change);
  return changed === navigation ? navigation : withoutRepeat(changed);
}

export function changeEvery(navigation: Navigation, change: PageChange): Navigation {
  const page = change(navigation.page);
  const back = changeAll(navigation.back, change);
  const forward = changeAll(navigation.forward, change);
  const isSame = page === navigation.page && back === navigation.back && forward === navigation.forward;
  return isSame ? navigation : { page, back, forward };
}

function changeAll(pages: readonly Page[], change: PageChange): readonly Page[] {
  const changed = pages.map(change);
  return changed.every((page, place) => page === pages[place]) ? pages : changed;
}

export function goBack(navigation: Navigation): Navigation {
  const { page: left, back, forward } = navigation;
  const page = back.at(-1);
  if (!page) return navigation;
  return { page, back: back.slice(0, -1), forward: hasFailed(left) ? forward : [left, ...forward] };
}

export function goForward(navigation: Navigation): Navigation {
  const { page: left, back, forward } = navigation;
  const [page, ...rest] = forward;
  if (!page) return navigation;
  return { page, back: hasFailed(left) ? back : [...back, left], forward: rest };
}

export interface BesideStep {
  target: BesideTarget;
  /** The side that asks for it: the main column or what is beside it. */
  from: 'left' | 'right';
  /** Whether the window has room for two columns. */
  fits: boolean;
}

export function besideStep(navigation: Navigation, { target, from, fits }: BesideStep): Navigation {
  const { page } = navigation;
  const { view, companion } = page;
  if (viewKey(view) === besideKey(target)) {
    return update(navigation, (shown) => (companion ? { view } : shown));
  }
  const isOpen = [companion, ...(isChatView(view) ? tabsOf(page) : [])].some(
    (open) => open && hasKeyOf(target)(open),
  );
  if (isOpen) return update(navigation, (shown) => ({ ...shown, companion: target }));
  if (!fits && standsAlone(target) && !isChatView(view)) {
    return open(navigation, { view: fromContent(viewOfBeside(target, view)) });
  }
  const main =
    from === 'right' && companion && standsAlone(companion)
      ? fromContent(viewOfBeside(companion, view))
      : view;
  return open(navigation, { view: main, companion: target });
}

function fromContent(view: ShellView): ShellView {
  return { ...view, fromContent: true };
}

/** Closes tabs of a chat's panel, by their keys. */
export function closeTabs(navigation: Navigation, keys: readonly string[]): Navigation {
  return update(navigation, (page) => withoutTabs(page, (target) => keys.includes(besideKey(target))));
}
