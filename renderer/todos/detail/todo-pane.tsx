import { useState } from 'react';
import type { LibraryTodo, TodoDetail } from '../../../main/library/todos/todo.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import type { Back } from '../../kit/detail-head/way-back.ts';
import { PageNotice } from '../../kit/feedback/page-notice.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { t } from '../../kit/translator.ts';
import { useTodoCascade } from '../model/todo-cascade.ts';
import { ShareTaskSheet } from '../sharing/share-task-sheet.tsx';
import { shareSourceOf } from '../writes/share-source.ts';
import { deleteTodo, setTodoDone } from '../writes/todo-writes.ts';
import { type NoticeBoard, useListNotice } from '../writes/use-list-notice.ts';
import { useTodoEdits } from '../writes/use-todo-edits.ts';
import { useUndoOffer } from '../writes/use-undo-offer.ts';
import { useWriteMany } from '../writes/use-write-many.ts';
import { type TodoActions, TodoInspector } from './todo-inspector.tsx';
import styles from './todo-pane.module.css';

interface TodoPaneProps extends TodoActions {
  todo: LibraryTodo;
  onClose: () => void;
  /** It stands alone in the middle. */
  back?: Back;
  /** A tab has a close button of its own. */
  inTab: boolean;
  onOpenPage: (id: string) => void;
  /** Another one in its place. */
  onOpenTodo: (id: string) => void;
}

/** A to-do that is shown by itself, with all that the list otherwise does for it. */
export function TodoPane({ todo, onClose, back, inTab, onOpenPage, ...actions }: TodoPaneProps) {
  const api = useApi();
  const { notice, say, run } = useListNotice();
  const writeMany = useWriteMany({ say });
  const edits = useTodoEdits({ say, run, writeMany });
  const undo = useUndoOffer();
  const { groups, cascade } = useTodoCascade(actions.conversations);
  const [deleting, setDeleting] = useState<readonly string[]>();
  const [sharing, setSharing] = useState<TodoDetail>();
  usePageTitle(back && todo.title);

  const rowOf = (id: string) => groups.byId.get(id) ?? (id === todo.id ? todo : undefined);
  const write = (id: string, done: boolean) => setTodoDone(api, rowOf(id), id, done);

  async function toggle(done: boolean) {
    const ids = done ? cascade([todo.id]) : [todo.id];
    if (ids.length === 1) return run(() => write(todo.id, done));
    undo.clear();
    const failed = await writeMany('update', ids, (id) => write(id, true));
    if (failed === 0) undo.make(ids);
  }

  function takeBack(ids: readonly string[]) {
    undo.clear();
    writeMany('update', ids, (id) => write(id, false));
  }

  async function deleteNow(ids: readonly string[]) {
    setDeleting(undefined);
    const gone =
      ids.length === 1
        ? await run(() => deleteTodo(api, rowOf(todo.id), todo.id))
        : (await writeMany('delete', ids, (id) => deleteTodo(api, rowOf(id), id, ids.length))) === 0;
    if (gone) onClose();
  }

  return (
    <div className={styles.pane} data-in-tab={inTab || undefined}>
      <TodoInspector
        key={todo.id}
        {...actions}
        todo={rowOf(todo.id) ?? todo}
        run={run}
        back={back}
        onClose={back || inTab ? undefined : onClose}
        onToggle={toggle}
        onCopy={() => edits.copyTodos([todo])}
        onCopyFailed={() => say({ text: t('todos.copy-todo-failed'), isError: true })}
        onShareWith={setSharing}
        onDelete={() => setDeleting(cascade([todo.id]))}
        notice={<PaneNotice board={{ notice, say }} undoable={undo.ids} onUndo={takeBack} />}
      >
        <footer className={styles.foot}>
          <Button kind="quiet" size="small" onClick={() => onOpenPage(todo.id)}>
            {t('sessions.open-in-todo')}
          </Button>
        </footer>
        {deleting && (
          <ConfirmSheet
            title={t('todos.delete-title', { count: deleting.length })}
            body={t(deleting.length === 1 ? 'todos.delete-body-one' : 'todos.delete-body')}
            confirm={t('sessions.delete-count', { count: deleting.length })}
            onConfirm={() => deleteNow(deleting)}
            onCancel={() => setDeleting(undefined)}
          />
        )}
        {sharing && <ShareTaskSheet source={shareSourceOf(sharing)} onClose={() => setSharing(undefined)} />}
      </TodoInspector>
    </div>
  );
}

interface PaneNoticeProps {
  board: Pick<NoticeBoard, 'notice' | 'say'>;
  undoable: readonly string[] | undefined;
  onUndo: (ids: readonly string[]) => void;
}

function PaneNotice({ board: { notice, say }, undoable, onUndo }: PaneNoticeProps) {
  if (notice) return <PageNotice onClose={notice.isError && (() => say())}>{notice.text}</PageNotice>;
  if (!undoable) return null;
  return (
    <PageNotice action={{ label: t('todos.undo'), onClick: () => onUndo(undoable) }}>
      {t('todos.marked-done', { what: t('todos.count', { count: undoable.length }) })}
    </PageNotice>
  );
}
