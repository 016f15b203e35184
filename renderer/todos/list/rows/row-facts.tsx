import type { ReactNode } from 'react';
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { dueMeta } from '../../../kit/formats/due-day.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { subtaskProgress } from '../../model/todo-tree.ts';
import styles from './todo-row.module.css';

export interface RowFactsProps {
  todo: LibraryTodo;
  /** All that it has, shown or not. */
  steps?: readonly LibraryTodo[];
  /** By when it, or the first of its steps, is due. */
  due?: string;
  /** Who does it, where that isn't the user. */
  owner?: string;
  /** What it's a step of, where it stands apart from that. */
  partOf?: string;
  /** It stands under that. */
  isStep: boolean;
  today: Date;
}

/** What a person wants to know of a to-do before opening it, on one line. */
export function RowFacts({ todo, steps, due, owner, partOf, isStep, today }: RowFactsProps) {
  const { attachments, shareWith, sourceTitle, tags } = todo;
  const when = due ? dueMeta(due, today, todo.state === 'done') : undefined;
  const files = attachments?.length ?? 0;
  const facts = [
    steps && <Progress key="steps" steps={steps} />,
    when && (
      <span key="due" data-overdue={when.overdue || undefined}>
        {when.text}
      </span>
    ),
    owner && <span key="owner">{owner}</span>,
    files > 0 && (
      <Fact key="files" icon="paperclip" label={t('agent.changes-pane.file-count', { count: files })}>
        {files}
      </Fact>
    ),
    shareWith && (
      <Fact key="share" icon="share" isName>
        {shareWith}
      </Fact>
    ),
    partOf ? (
      <Fact key="part" icon="chevronRight" isName label={t('todos.subtasks.in', { title: partOf })}>
        {partOf}
      </Fact>
    ) : (
      !isStep &&
      sourceTitle && (
        <Fact key="source" icon="mic" isName>
          {sourceTitle}
        </Fact>
      )
    ),
    tags && tags.length > 0 && (
      <span key="tags" className={styles.tags}>
        {tags.map((tag) => `#${tag}`).join(' ')}
      </span>
    ),
  ].filter(Boolean);
  return facts.length > 0 && <span className={styles.facts}>{facts}</span>;
}

function Progress({ steps }: { steps: readonly LibraryTodo[] }) {
  const { done, total } = subtaskProgress(steps);
  return (
    <Fact icon="subtasks" label={t('todos.subtasks.progress', { done, total })}>
      {`${done}/${total}`}
    </Fact>
  );
}

interface FactProps {
  /** It gives way where there is little room. */
  isName?: boolean;
  icon: 'subtasks' | 'paperclip' | 'share' | 'chevronRight' | 'mic';
  /** For assistive technology, where the picture says more than the words beside it. */
  label?: string;
  children: ReactNode;
}

function Fact({ icon, label, isName, children }: FactProps) {
  const shown = (
    <>
      <Icon name={icon} />
      <span>{children}</span>
    </>
  );
  if (!label)
    return (
      <span className={styles.fact} data-name={isName || undefined}>
        {shown}
      </span>
    );
  return (
    <span className={styles.fact} role="img" aria-label={label} data-name={isName || undefined}>
      {shown}
    </span>
  );
}
