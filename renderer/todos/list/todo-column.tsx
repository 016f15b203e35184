import { useApi } from '../../kit/api.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { PageNotice } from '../../kit/feedback/page-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { TagBar } from '../../kit/tags/tag-bar.tsx';
import { hasTag } from '../../kit/tags/tags.ts';
import { t } from '../../kit/translator.ts';
import { NewTodo } from './draft/new-todo.tsx';
import { ListHead } from './list-head.tsx';
import { NeedsYouStrip } from './needs-you-strip.tsx';
import { TodoRows } from './rows/todo-rows.tsx';
import { SelectionActions } from './selection-actions.tsx';
import styles from './todo-column.module.css';
import type { TodosScreen } from './use-todos-screen.ts';
import type { TodosViewProps } from './view-inputs.ts';

interface TodoColumnProps {
  screen: TodosScreen;
  view: TodosViewProps;
}

export function TodoColumn({ screen, view }: TodoColumnProps) {
  const { list, order, draft, selection, strip, commands, isReady } = screen;
  const { shownTodos, actions } = view;
  const hasRows = isReady && order.list.length > 0;
  return (
    <>
      <Head screen={screen} actions={actions} hasRows={hasRows} />
      <div className={styles.strip}>
        <NeedsYouStrip
          items={strip.items}
          expanded={strip.expanded}
          onExpand={strip.setExpanded}
          conversations={view.conversations}
          todos={order.list}
          linked={view.linked}
          linkedTodo={view.linkedTodo}
          chatOf={screen.chatOf}
          onSelect={screen.openTodo}
          actions={actions}
        />
      </div>
      {list.tags.length > 0 && <Tags screen={screen} />}
      {draft.draft && <NewTodo {...draft} title={draft.draft.title} />}
      {hasRows && (
        <TodoRows
          list={list}
          tree={screen.cascade.groups}
          persons={shownTodos.persons}
          layer={shownTodos.layer}
          folds={screen.folds}
          toggles={screen.completing.toggles}
          chatOf={screen.chatOf}
          selection={selection}
          isWriting={draft.draft !== undefined}
          listRef={screen.listRef}
          revealRef={screen.reveal.revealNow}
          actions={screen.rowActions}
          onKeyDown={screen.onRowsKey}
          onMove={screen.move}
        />
      )}
      {!isReady && <MissingList todos={shownTodos.todos} />}
      {screen.chosen.length > 0 && (
        <SelectionActions
          chosen={screen.chosen}
          rows={order.list}
          commands={commands}
          actions={actions}
          onClear={selection.clear}
        />
      )}
      <div className={screen.chosen.length > 0 ? styles.aboveBar : undefined}>
        <LastDone screen={screen} />
      </div>
    </>
  );
}

interface HeadProps extends Pick<TodoColumnProps, 'screen'> {
  actions: TodosViewProps['actions'];
  hasRows: boolean;
}

function Head({ screen, actions, hasRows }: HeadProps) {
  const { list, listRef, selection, isReady, order } = screen;
  return (
    <ListHead
      count={isReady ? list.count : undefined}
      hasRows={hasRows}
      sort={order.sort}
      isGrouped={list.isGrouped}
      selecting={selection.selecting}
      onNew={screen.draft.start}
      onSort={screen.setSort}
      onGroup={list.groupByAdded}
      onSelecting={() => {
        selection.startSelecting();
        listRef.current?.focus();
      }}
      onSelected={selection.clear}
      onSettings={actions.onOpenSettings}
    />
  );
}

function Tags({ screen: { list, order, selection } }: Pick<TodoColumnProps, 'screen'>) {
  const { library } = useApi();
  const countOf = (tag: string) => order.list.filter((row) => hasTag(row, tag)).length;
  return (
    <div className={styles.tags}>
      <TagBar
        label={t('todos.filter')}
        scope={{ label: t('todos.all') }}
        tags={list.tags}
        tag={list.tag}
        onTag={list.chooseTag}
        deleteTag={{
          message: (tag) => t('list.delete-tag-todos', { count: countOf(tag) }),
          onDelete: (tag) => library.deleteTag('todo', tag),
        }}
        disabled={selection.selecting}
      />
    </div>
  );
}

function MissingList({ todos }: Pick<TodosViewProps['shownTodos'], 'todos'>) {
  if (todos.status === 'error') return <ErrorNotice message={todos.message} onRetry={todos.reload} />;
  return <Skeleton kind="list" label={t('todos.loading')} />;
}

/** What came of the last thing done, or the way to take it back. */
function LastDone({ screen: { board, completing, cascade, listRef } }: Pick<TodoColumnProps, 'screen'>) {
  const { notice, say } = board;
  if (notice) return <PageNotice onClose={notice.isError && (() => say())}>{notice.text}</PageNotice>;
  const [first, ...others] = completing.undoable ?? [];
  if (first === undefined) return null;
  const what =
    others.length > 0
      ? t('todos.count', { count: others.length + 1 })
      : (cascade.groups.byId.get(first)?.title ?? t('todos.todo'));
  function takeBack() {
    // The button goes, and the next keys are for the rows.
    listRef.current?.focus({ preventScroll: true });
    completing.takeBack();
  }
  return (
    <PageNotice action={{ label: t('todos.undo'), onClick: takeBack }}>
      {t('todos.marked-done', { what })}
    </PageNotice>
  );
}
