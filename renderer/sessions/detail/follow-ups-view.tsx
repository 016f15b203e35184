import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { SessionAutomations } from '../../work/automations/session/session-automations.tsx';
import { SessionFollowUps } from '../notes/session-follow-ups.tsx';
import styles from './session-detail.module.css';
import type { Beside } from './session-openers.ts';

interface FollowUpsViewProps {
  sessionId: string;
  todos: CachedRead<LibraryTodo[]>;
  withAutomations: boolean;
  /** There is neither a note nor a summary yet. */
  notesPending: boolean;
  beside?: Beside;
}

/** What came of a session: its to-dos, and what ran on its notes. */
export function FollowUpsView(props: FollowUpsViewProps) {
  const { sessionId, todos, withAutomations, notesPending, beside } = props;
  const { open, onOpen } = beside ?? {};
  return (
    <div className={styles.followUps}>
      <SessionFollowUps
        todos={todos}
        withAutomations={withAutomations}
        openId={open?.kind === 'todo' ? open.todo.id : undefined}
        onOpen={onOpen && ((todo) => onOpen({ kind: 'todo', todo }))}
      />
      {withAutomations && (
        <SessionAutomations
          sessionId={sessionId}
          notesPending={notesPending}
          openId={open?.kind === 'automation' ? open.run.taskId : undefined}
          onOpen={onOpen && ((run) => onOpen({ kind: 'automation', run }))}
        />
      )}
    </div>
  );
}
