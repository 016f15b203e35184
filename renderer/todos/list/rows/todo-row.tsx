import { memo, type RefCallback } from 'react';
import type { FoldMotion } from '../use-group-folds.ts';
import { RowContent, type RowContentProps } from './row-content.tsx';
import styles from './todo-row.module.css';

interface TodoRowProps extends Omit<RowContentProps, 'isPicked'> {
  /** Which of all rows it is: not all are drawn. */
  place: number;
  measure: RefCallback<HTMLElement>;
  motion?: FoldMotion;
  isSelected: boolean;
  isDraggable: boolean;
  isDragged: boolean;
  /** What is dragged would land there. */
  drop?: 'before' | 'after';
}

/** What changes with a row's place among the others is drawn here, so that its content isn't drawn again for that. */
export const TodoRow = memo(function TodoRow(props: TodoRowProps) {
  const { place, measure, motion, isSelected, isDraggable, isDragged, drop, ...content } = props;
  const { todo, isStep, isPicking, toggle, actions } = content;
  const isDone = toggle?.done ?? todo.state === 'done';
  return (
    // biome-ignore lint/a11y/useSemanticElements: a table would bring its own layout
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the focus stays on the list
    <div
      ref={measure}
      role="row"
      className={styles.row}
      aria-rowindex={place}
      aria-selected={isSelected}
      data-row-id={todo.id}
      data-step={isStep || undefined}
      data-done={isDone || undefined}
      data-collapsing={(toggle?.collapsing && !isStep) || undefined}
      data-motion={motion}
      data-dragged={isDragged || undefined}
      data-drop={drop}
      draggable={isDraggable}
      onClick={(event) => actions.click(event, todo.id)}
      onContextMenu={(event) => actions.openMenu(event, todo.id)}
    >
      <RowContent {...content} isPicked={isPicking && isSelected} />
    </div>
  );
});
