import type { KeyboardEvent, RefObject } from 'react';
import { MAX_TITLE } from '../../../../main/bridge/limits.ts';
import { Kbd } from '../../../kit/controls/kbd.tsx';
import { t } from '../../../kit/translator.ts';
import { EmptyCircle } from '../../detail/check-circle.tsx';
import { firstControl } from '../../detail/draft-inspector.tsx';
import styles from './new-todo.module.css';
import type { Draft } from './use-draft.ts';

interface NewTodoProps extends Pick<Draft, 'titleField' | 'setTitle' | 'add' | 'cancel'> {
  title: string;
  inspector: RefObject<HTMLElement | null>;
}

/** The row in which a to-do is written. */
export function NewTodo({ title, titleField, inspector, setTitle, add, cancel }: NewTodoProps) {
  function press(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') add();
    else if (event.key === 'Escape') cancel();
    else if (event.key === 'Tab' && !event.shiftKey) firstControl(inspector.current)?.focus();
    else return;
    event.preventDefault();
    event.stopPropagation();
  }

  const name = t('todos.new');
  return (
    <div className={styles.place}>
      <div className={styles.row}>
        <EmptyCircle />
        <input
          ref={titleField}
          aria-label={name}
          placeholder={name}
          maxLength={MAX_TITLE}
          value={title}
          onChange={(event) => setTitle(event.currentTarget.value)}
          onKeyDown={press}
        />
        <span className={styles.hint} aria-hidden="true">
          <Kbd>↵</Kbd> {t('todos.add-hint')} <Kbd>esc</Kbd>
        </span>
      </div>
    </div>
  );
}
