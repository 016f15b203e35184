/*
 * Draws the bar above the to-do list: title and count, a button for a new to-do, the sort menu and
 * the list's options. It keeps no state; what is shown comes in as props and choices go out
 * through callbacks. `sortItems` puts the sorts and the grouping switch into one menu, and
 * `choose` tells them apart again by id, so the two must agree on those ids.
 */
import type { InboxSortMode } from '../../../main/library/settings/todo-settings.ts';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { ListOptions, SortDisc } from '../../kit/lists/list-options.tsx';
import { ListTitle } from '../../kit/lists/list-title.tsx';
import { greyedUnless } from '../../kit/menus/menu-items.ts';
import { t } from '../../kit/translator.ts';
import styles from './list-head.module.css';

/** The user's own order isn't chosen: it begins with the first drag. */
const TODO_SORTS = [
  { id: 'due', label: t('todos.sort.due') },
  { id: 'priority', label: t('todos.sort.priority') },
  { id: 'added', label: t('todos.sort.added') },
] as const;

interface ListHeadProps {
  /** Absent until the to-dos are known. */
  count?: { shown: number; total: number };
  /** Without rows there is nothing to sort or to select. */
  hasRows: boolean;
  sort: InboxSortMode;
  isGrouped: boolean;
  selecting: boolean;
  onNew: () => void;
  onSort: (sort: InboxSortMode) => void;
  onGroup: (isGrouped: boolean) => void;
  onSelecting: () => void;
  onSelected: () => void;
  onSettings: () => void;
}

export function ListHead(props: ListHeadProps) {
  const { count, hasRows, sort, isGrouped, selecting, onNew, onSort, onGroup, ...options } = props;

  // An id that is no sort is taken for the grouping entry, so a further entry in `sortItems` would
  // flip grouping unless it gets a case here. With `isGrouped` true, `group` leads to
  // `onGroup(false)`.
  function choose(id: string) {
    const chosen = TODO_SORTS.find((each) => each.id === id);
    if (chosen) onSort(chosen.id);
    else onGroup(!isGrouped);
  }

  // The button for a new to-do stands outside the inert span, so that it still works while the
  // list has no rows.
  return (
    <Toolbar
      actions={
        <>
          <IconButton icon="plus" label={t('todos.new')} small onClick={onNew} />
          <span className={styles.forRows} inert={!hasRows}>
            <SortDisc
              label={t('todos.sort-label')}
              items={sortItems(sort, isGrouped)}
              onChoose={choose}
              disabled={selecting}
            />
            <ListOptions
              selecting={selecting}
              onStart={options.onSelecting}
              onDone={options.onSelected}
              extra={[{ separator: true }, { id: 'settings', label: t('todos.settings') }]}
              onChoose={options.onSettings}
            />
          </span>
        </>
      }
    >
      <div className={styles.title}>
        <ListTitle title={t('todos.title')} />
        {count && count.total > 0 && <small>{countText(count)}</small>}
      </div>
    </Toolbar>
  );
}

/**
 * With 5 of 5 shown the text gets the total alone; with 3 of 5 it gets both numbers.
 */
function countText({ shown, total }: { shown: number; total: number }): string {
  return shown === total ? t('todos.count', { count: total }) : t('todos.count-of', { count: shown, total });
}

function sortItems(sort: InboxSortMode, isGrouped: boolean): MenuEntry[] {
  const isOwn = sort === 'custom';
  return [
    ...TODO_SORTS.map((each) => ({ ...each, checked: each.id === sort })),
    { separator: true },
    {
      id: 'group',
      label: t('todos.sort.group'),
      checked: isGrouped,
      ...greyedUnless(!isOwn),
      ...(isOwn && { sublabel: t('todos.sort.group-custom-hint') }),
      ...(isGrouped && { sublabel: t('todos.sort.group-drag-hint') }),
    },
  ];
}
