/*
 * Lists a to-do's subtasks under a count of those done, each with a circle to tick and a button to
 * open it, and ends with the way to add another. It keeps no state: the order is the parent's, and
 * ticks, openings and new titles go back through callbacks. A tick not yet written counts for the
 * whole row, down to whether its due day reads as overdue.
 */
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { dueMeta } from '../../../kit/formats/due-day.ts';
import { useToday } from '../../../kit/page/use-today.ts';
import { t } from '../../../kit/translator.ts';
import { todoChatLabel } from '../../../work/todo-chat/todo-chat.ts';
import type { ChatOfTodo } from '../../model/todo-chats.ts';
import { subtaskProgress } from '../../model/todo-tree.ts';
import { CheckCircle } from '../check-circle.tsx';
import { AddSubtask } from './add-subtask.tsx';
import { Pie } from './pie.tsx';
import styles from './subtask-list.module.css';

interface SubtaskListProps {
  subtasks: readonly LibraryTodo[];
  chatOf: ChatOfTodo;
  /** What is shown of one that has yet to be written. */
  togglingOf?: (id: string) => boolean | undefined;
  onToggle: (id: string, done: boolean) => void;
  /**
   * Without it the titles still show, but their buttons are disabled.
   */
  onOpen?: (id: string) => void;
  onAdd: (title: string) => void;
}

export function SubtaskList(props: SubtaskListProps) {
  const { subtasks, chatOf, togglingOf, onToggle, onOpen, onAdd } = props;
  // Counted from the subtasks as given, without `togglingOf`, so a row may change before the count
  // does. With none at all the heading is left out, and only the way to add remains.
  const { done, total } = subtaskProgress(subtasks);
  const today = useToday();
  return (
    <section className={styles.subtasks} aria-label={t('todos.subtasks.label')}>
      {total > 0 && (
        <h3 className={styles.head} aria-label={t('todos.subtasks.progress', { done, total })}>
          {t('todos.subtasks.label')}
          <Pie done={done} total={total} />
          {`${done}/${total}`}
        </h3>
      )}
      {subtasks.map((subtask) => {
        const { id, title } = subtask;
        // Only undefined falls back to the stored state. A pending false has to win: a subtask
        // stored as done that is being reopened shows as open at once.
        const isDone = togglingOf?.(id) ?? subtask.state === 'done';
        // Undefined leaves the attribute out, whereas React would write false as text and a style
        // for its mere presence would still match.
        return (
          <div key={id} className={styles.line} data-done={isDone || undefined}>
            <CheckCircle
              done={isDone}
              label={t(isDone ? 'todos.reopen-row' : 'todos.mark-row-done', { title })}
              onToggle={() => onToggle(id, !isDone)}
            />
            <button
              type="button"
              className={styles.open}
              title={title}
              disabled={!onOpen}
              onClick={() => onOpen?.(id)}
            >
              <span className={styles.title}>{title}</span>
              <Standing subtask={subtask} isDone={isDone} chatOf={chatOf} today={today} />
            </button>
          </div>
        );
      })}
      <AddSubtask onAdd={onAdd} />
    </section>
  );
}

interface StandingProps {
  subtask: LibraryTodo;
  isDone: boolean;
  chatOf: ChatOfTodo;
  today: Date;
}

/** Who works on it, or else when it is due. */
function Standing({ subtask, isDone, chatOf, today }: StandingProps) {
  const chat = chatOf(subtask);
  // A chat hides the due day, even an overdue one.
  if (chat) return <small>{todoChatLabel(chat)}</small>;
  if (!subtask.due) return null;
  const { text, overdue } = dueMeta(subtask.due, today, isDone);
  return <small data-overdue={overdue || undefined}>{text}</small>;
}
