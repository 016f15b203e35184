/** What a tab's history becomes when something in it is gone for good, or has got another id. */
import { endCardId } from '../../kit/threads/conversation-rows.ts';
import { type BesideTarget, isChatOf } from './beside-target.ts';
import { changeEvery, type Navigation, type PageChange, updateEvery, withoutRepeat } from './history.ts';
import { type Page, samePage, withoutTabs } from './page.ts';
import { MAIN_CHAT, type ShellView } from './shell-view.ts';

type ViewChange = (view: ShellView) => ShellView;

/** Changes every page, and leaves out the steps that lead nowhere then. */
export function purge(navigation: Navigation, change: PageChange): Navigation {
  const changed = changeEvery(navigation, change);
  return changed === navigation ? navigation : collapsed(changed);
}

/** Takes steps out of the history. The page that is shown stays, whatever it is. */
export function withoutSteps(navigation: Navigation, isGone: (view: ShellView) => boolean): Navigation {
  const stays = ({ view }: Page) => !isGone(view);
  const { page, back, forward } = navigation;
  if (back.every(stays) && forward.every(stays)) return navigation;
  return collapsed({ page, back: back.filter(stays), forward: forward.filter(stays) });
}

function collapsed({ page, back, forward }: Navigation): Navigation {
  return withoutRepeat({ page, back: collapse(back), forward: collapse(forward) });
}

function collapse(pages: readonly Page[]): readonly Page[] {
  return pages.filter((page, place) => {
    const before = pages[place - 1];
    return !before || !samePage(before, page);
  });
}

/** Changes what a page shows, and where its settings return to. */
export function ofViews(change: ViewChange): PageChange {
  const ofReturn = inReturn(change);
  return ofView((view) => ofReturn(change(view)));
}

/** Settings that would return to what is gone return to the main chat, with nothing beside it. */
export function toMainChat(isGone: (view: ShellView) => boolean): PageChange {
  return (page) => {
    const { view } = page;
    return view.back && isGone(view.back) ? { view: { ...view, back: MAIN_CHAT } } : page;
  };
}

function ofView(change: ViewChange): PageChange {
  return (page) => {
    const view = change(page.view);
    return view === page.view ? page : { ...page, view };
  };
}

function inReturn(change: ViewChange): ViewChange {
  return (view) => {
    const back = view.back && change(view.back);
    return back === view.back ? view : { ...view, back };
  };
}

export function withoutBesides(
  navigation: Navigation,
  isGone: (target: BesideTarget) => boolean,
): Navigation {
  return purge(navigation, (page) => withoutTabs(page, isGone));
}

/** Takes deleted conversations out. Where one was shown, the page before it comes back. */
export function withoutChats(navigation: Navigation, ids: readonly string[]): Navigation {
  const shows = ({ conversationId, topic }: ShellView) =>
    [conversationId, topic].some((id) => id !== undefined && ids.includes(id));
  const left = withoutSteps(purge(withoutBesides(navigation, isChatOf(ids)), toMainChat(shows)), shows);
  const { page, back, forward } = left;
  if (!shows(page.view)) return left;
  return withoutRepeat({ page: back.at(-1) ?? { view: MAIN_CHAT }, back: back.slice(0, -1), forward });
}

/** Takes deleted sessions out. Their section stays, with nothing selected. */
export function withoutSessions(navigation: Navigation, ids: readonly string[]): Navigation {
  const isGone = (target: BesideTarget) => 'session' in target && ids.includes(target.session);
  const withoutItem = ofViews((view) => {
    const { section, selectedId, detail } = view;
    const losesDetail = detail !== undefined && isGone(detail);
    const losesSelection = section === 'sessions' && selectedId !== undefined && ids.includes(selectedId);
    if (!losesDetail && !losesSelection) return view;
    return {
      ...view,
      detail: losesDetail ? undefined : detail,
      selectedId: losesSelection ? undefined : selectedId,
    };
  });
  return purge(navigation, (page) => withoutTabs(withoutItem(page), isGone));
}

/** A conversation that was made here has got the id that the server gave it. */
export function renameChat(navigation: Navigation, from: string, to: string): Navigation {
  const renamedId = (id: string | undefined) => (id === from ? to : id);
  const renameView = ofViews((view) => {
    const { topic, conversationId } = view;
    if (topic !== from && conversationId !== from) return view;
    return { ...view, topic: renamedId(topic), conversationId: renamedId(conversationId) };
  });
  return updateEvery(navigation, (page) =>
    withTargets(renameView(page), (target) => renamed(target, from, to)),
  );
}

function renamed(target: BesideTarget, from: string, to: string): BesideTarget {
  if ('topic' in target) return target.topic === from ? { ...target, topic: to } : target;
  if (!('id' in target) || target.id !== from) return target;
  const { anchor, changes } = target;
  return {
    ...target,
    id: to,
    anchor: anchor === endCardId(from) ? endCardId(to) : anchor,
    changes: changes?.sessionId === from ? { ...changes, sessionId: to } : changes,
  };
}

/** Changes what is open beside a page, in front and behind. */
export function withTargets(page: Page, change: (target: BesideTarget) => BesideTarget): Page {
  const { companion, tabs = [] } = page;
  const changed = new Map(
    [...(companion ? [companion] : []), ...tabs].map((target) => [target, change(target)]),
  );
  if ([...changed].every(([before, after]) => before === after)) return page;
  return {
    ...page,
    companion: companion && changed.get(companion),
    tabs: page.tabs && tabs.flatMap((tab) => changed.get(tab) ?? []),
  };
}
