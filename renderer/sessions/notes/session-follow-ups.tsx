import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { Empty } from '../../kit/feedback/empty.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './session-follow-ups.module.css';

interface SessionFollowUpsProps {
  todos: CachedRead<LibraryTodo[]>;
  /** The session's automations follow. */
  withAutomations: boolean;
  /** The to-do that is open beside the session. */
  openId?: string;
  /** None where there is no room to open one. */
  onOpen?: (todo: LibraryTodo) => void;
}

/** The to-dos that were taken from a session. */
export function SessionFollowUps({ todos, withAutomations, openId, onOpen }: SessionFollowUpsProps) {
  if (todos.status === 'loading') return <Skeleton kind="list" label={t('sessions.loading-follow-ups')} />;
  if (todos.status === 'error') return <ErrorNotice message={todos.message} onRetry={todos.reload} />;
  if (todos.data.length === 0) {
    return withAutomations ? null : <Empty title={t('sessions.no-follow-ups')} />;
  }
  return (
    <section className={styles.group}>
      <h3>{t('sessions.from-session')}</h3>
      <div>
        {todos.data.map((todo) => (
          <button
            key={todo.id}
            type="button"
            className={styles.todo}
            data-done={todo.state === 'done' || undefined}
            aria-current={todo.id === openId || undefined}
            disabled={!onOpen}
            onClick={() => onOpen?.(todo)}
          >
            <Icon name={todo.state === 'done' ? 'circleDone' : 'circle'} />
            <span title={todo.title}>{todo.title}</span>
            <Icon name="chevronRight" />
          </button>
        ))}
      </div>
    </section>
  );
}
