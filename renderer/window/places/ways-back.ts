/** The lines at the head of a page that say where it came from, or what it is about, and lead there. */
import { useCallback, useMemo } from 'react';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { About } from '../../kit/detail-head/way-back.ts';
import { useTodo } from '../../kit/todos/window-todos.ts';
import { describeSchedule } from '../../work/automations/schedule/schedule-words.ts';
import { type BesideTarget, besideKey, threadOf } from '../navigation/beside-target.ts';
import type { Navigation } from '../navigation/history.ts';
import { viewKey } from '../navigation/shell-view.ts';
import type { WindowLists } from '../state/use-window-lists.ts';
import type { Place } from './place.ts';
import { placeName } from './place-names.tsx';

export type AboutLine = About & { item: AskItem };

/**
 * The name of the page before, for one that came over from it: opened from its content, or brought in from beside it.
 */
export function originName({ page, back }: Navigation, lists: WindowLists): string | undefined {
  const origin = back.at(-1);
  if (!origin) return undefined;
  const wasBeside = origin.companion !== undefined && besideKey(origin.companion) === viewKey(page.view);
  if (!page.view.fromContent && !wasBeside) return undefined;
  return threadOf(origin.companion)?.about?.title ?? placeName(origin.view, lists);
}

/** An automation's line also says when it runs. */
export function useAboutItem(): (item: AskItem, onShow: () => void) => AboutLine {
  const automations = useSettingRead(SETTING_READS.automations).data;
  return useCallback(
    (item, onShow) => {
      const task = item.kind === 'automation' ? automations?.find(({ id }) => id === item.id) : undefined;
      return { item, onShow, schedule: task && describeSchedule(task) };
    },
    [automations],
  );
}

/** What a pane was opened about. */
export function useAboutLine(item: AskItem | undefined, { actions }: Place): AboutLine | undefined {
  const aboutItem = useAboutItem();
  return useMemo(() => item && aboutItem(item, () => actions.showItem(item)), [item, aboutItem, actions]);
}

/** The to-do that a conversation in the middle works on, shown with the conversation beside it. */
export function useFromTodo(
  id: string | undefined,
  fallbackTitle: string,
  beside: (about: AskItem) => BesideTarget,
  { actions }: Place,
): AboutLine | undefined {
  const title = useTodo(id)?.title ?? fallbackTitle;
  return useMemo(() => {
    if (id === undefined) return undefined;
    const item: AskItem = { kind: 'todo', id, title };
    return { item, onShow: () => actions.showBeside(item, beside(item)) };
  }, [id, title, beside, actions]);
}

/** The automation that writes in a chat. */
export function useFromAutomation(topic: string | undefined, { actions }: Place) {
  const aboutItem = useAboutItem();
  return useCallback(
    (id: string, title: string) => {
      const about: AskItem = { kind: 'automation', id, title };
      return aboutItem(about, () =>
        actions.showBeside(about, topic === undefined ? undefined : { topic, about }),
      );
    },
    [aboutItem, actions, topic],
  );
}
