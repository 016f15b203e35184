import { type MouseEvent, memo, type ReactNode, useMemo } from 'react';
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { Dot } from '../../../kit/feedback/dot.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { type TodoChat, todoChatLabel } from '../../../work/todo-chat/todo-chat.ts';
import { CheckCircle } from '../../detail/check-circle.tsx';
import type { ChatOfTodo } from '../../model/todo-chats.ts';
import type { Toggle } from '../done/use-toggles.ts';
import { RowFacts, type RowFactsProps } from './row-facts.tsx';
import { RunState } from './run-state.tsx';
import styles from './todo-row.module.css';

/** What a row tells the list. They stay the same, so that a row is drawn again only for its own sake. */
export interface RowActions {
  click: (event: MouseEvent, id: string) => void;
  openMenu: (event: MouseEvent, id: string) => void;
  tick: (id: string, done: boolean) => void;
  /** Leads to what the row's work waits for. */
  step: (event: MouseEvent, todo: LibraryTodo, chat: TodoChat) => void;
  fold: (id: string) => void;
}

export interface RowContentProps extends RowFactsProps {
  chatOf: ChatOfTodo;
  /** Whether its steps show, where it has some to show. */
  fold?: 'open' | 'closed';
  /** Rows are being picked. */
  isPicking: boolean;
  isPicked: boolean;
  toggle?: Toggle;
  actions: RowActions;
}

export const RowContent = memo(function RowContent(props: RowContentProps) {
  const { todo, chatOf, fold, isPicking, isPicked, toggle, actions } = props;
  const { id, title } = todo;
  const chat = useMemo(() => chatOf(todo), [chatOf, todo]);
  const step = chat && !isPicking ? nextStep(chat) : undefined;
  const isDone = toggle?.done ?? todo.state === 'done';

  return (
    <>
      <Cell className={styles.check} urgent={!isDone && todo.priority === 'high'} inert={isPicking}>
        <CheckCircle
          done={isDone}
          label={t(isDone ? 'todos.reopen-row' : 'todos.mark-row-done', { title })}
          tabIndex={-1}
          onToggle={() => actions.tick(id, todo.state !== 'done')}
        />
      </Cell>
      <Cell className={styles.body}>
        <span className={styles.line}>
          <span className={styles.title} title={title}>
            {title}
          </span>
          {chat && !step && <RunState chat={chat} />}
        </span>
        <RowFacts {...props} />
      </Cell>
      {chat && step && (
        <Cell>
          <Button
            size="small"
            kind={step === 'review' ? 'primary' : 'secondary'}
            aria-label={t('todos.step-row', { step: stepLabel(step), title })}
            title={todoChatLabel(chat)}
            tabIndex={-1}
            onClick={(event) => actions.step(event, todo, chat)}
          >
            {stepLabel(step)}
            {chat.unseen && <Dot tone="success" />}
          </Button>
        </Cell>
      )}
      {fold && !isPicking && (
        <Cell>
          <button
            type="button"
            className={styles.fold}
            aria-label={t(fold === 'open' ? 'todos.subtasks.hide' : 'todos.subtasks.show')}
            aria-expanded={fold === 'open'}
            tabIndex={-1}
            onClick={() => actions.fold(id)}
          >
            <Icon name="chevronRight" />
          </button>
        </Cell>
      )}
      {isPicking && (
        <span className={styles.pick} data-picked={isPicked || undefined} aria-hidden="true">
          {isPicked && <Icon name="check" />}
        </span>
      )}
    </>
  );
});

interface CellProps {
  className?: string;
  urgent?: boolean;
  /** A click there is the row's. */
  inert?: boolean;
  children: ReactNode;
}

/** A click on one of the row's buttons is no click on the row. */
function Cell({ className, urgent, inert, children }: CellProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
    // biome-ignore lint/a11y/useFocusableInteractive: the focus stays on the list
    // biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps clicks to itself
    <div
      role="gridcell"
      className={className}
      data-urgent={urgent || undefined}
      inert={inert}
      onClick={(event) => {
        if (event.target instanceof Element && event.target.closest('button')) event.stopPropagation();
      }}
    >
      {children}
    </div>
  );
}

type Step = 'review' | 'why' | 'result';

function nextStep({ needsYou, failed, unverified, finished }: TodoChat): Step | undefined {
  if (needsYou) return 'review';
  if (failed || unverified) return 'why';
  return finished ? 'result' : undefined;
}

function stepLabel(step: Step): string {
  return t(`todos.step.${step}`);
}
