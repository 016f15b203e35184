/** A chat beside a page is "new" until its first message. Then it gets its id, wherever it stands in the history. */
import { aboutKey, type BesideTarget, type TopicTarget, topicOf } from './beside-target.ts';
import { type Navigation, type PageChange, updateEvery } from './history.ts';
import { tabsOf } from './page.ts';
import { withTargets } from './removals.ts';

/** `about` is what the draft was kept under. */
export function withNamedDraft(navigation: Navigation, about: string, topic: string): Navigation {
  const name = (target: BesideTarget) => {
    const pane = topicOf(target);
    return pane?.topic === 'new' && aboutKey(pane) === about ? asTopic(pane, topic) : target;
  };
  return updateEvery(navigation, (page) => withTargets(page, name));
}

/** The page with a topic in its panel. Where a tab shows that already, it comes to the front instead. */
export function withPaneTopic(topic: string): PageChange {
  return (page) => {
    const pane = topicOf(page.companion);
    if (!pane || pane.topic === topic) return page;
    const tabs = tabsOf(page);
    const open = tabs.find((target) => topicOf(target)?.topic === topic);
    if (!open) return { ...page, companion: asTopic(pane, topic) };
    return { ...page, companion: open, tabs: tabs.filter((target) => topicOf(target)?.topic !== pane.topic) };
  };
}

function asTopic(pane: TopicTarget, topic: string): TopicTarget {
  return { ...pane, topic, question: undefined };
}
