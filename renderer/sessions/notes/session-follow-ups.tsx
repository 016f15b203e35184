import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { Empty } from '../../kit/feedback/empty.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { CaptionedRows, LinkRow } from '../../kit/lists/link-rows.tsx';
import { t } from '../../kit/translator.ts';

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
    <CaptionedRows caption={t('sessions.from-session')}>
      {todos.data.map((todo) => (
        <LinkRow
          key={todo.id}
          icon={todo.state === 'done' ? 'circleDone' : 'circle'}
          title={todo.title}
          done={todo.state === 'done'}
          current={todo.id === openId}
          onOpen={onOpen && (() => onOpen(todo))}
        />
      ))}
    </CaptionedRows>
  );
}
