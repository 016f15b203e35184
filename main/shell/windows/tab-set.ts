/**
 * The rules of a window's tabs: what opens where, and which tab shows once another is gone. The window's page
 * follows them with its live tabs, the core with the saved ones while the page hasn't read them yet.
 * What doesn't apply gives the same set back.
 */
import type { TabCommand } from './window-tabs.ts';

export interface TabSet<Tab> {
  tabs: Tab[];
  /** The place of the tab shown. */
  active: number;
}

export function openAfter<Tab>({ tabs, active }: TabSet<Tab>, tab: Tab): TabSet<Tab> {
  return { tabs: tabs.toSpliced(active + 1, 0, tab), active: active + 1 };
}

/** A window keeps its last tab. Where the tab shown goes, the one that followed it takes its place. */
export function closeAt<Tab>(set: TabSet<Tab>, index: number): TabSet<Tab> {
  const { tabs, active } = set;
  if (tabs.length <= 1 || !(index in tabs)) return set;
  const left = tabs.toSpliced(index, 1);
  return { tabs: left, active: index < active ? active - 1 : Math.min(active, left.length - 1) };
}

export function selectAt<Tab>(set: TabSet<Tab>, index: number): TabSet<Tab> {
  return index === set.active || !(index in set.tabs) ? set : { ...set, active: index };
}

export function applyTabCommand<Tab>(
  set: TabSet<Tab>,
  command: TabCommand,
  freshTab: () => Tab,
): TabSet<Tab> {
  const { tabs, active } = set;
  switch (command.kind) {
    case 'new':
      return openAfter(set, freshTab());
    case 'close':
      return closeAt(set, active);
    case 'select':
      return selectAt(set, command.position === 'last' ? tabs.length - 1 : command.position - 1);
    case 'step':
      return selectAt(set, (active + command.by + tabs.length) % tabs.length);
  }
}
