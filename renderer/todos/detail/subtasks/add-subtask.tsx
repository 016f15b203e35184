/*
 * Adds subtasks one after another. The button turns into a field; Enter hands on the title and
 * leaves the field empty for the next, while Escape, Enter on an empty field or losing focus
 * brings the button back. The text is held both in state, for drawing, and in a ref, which `add`
 * reads so that it never sees an older render's text.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { MAX_TITLE } from '../../../../main/bridge/limits.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { useLastWord } from '../../../kit/page/last-word.ts';
import { t } from '../../../kit/translator.ts';
import { EmptyCircle } from '../check-circle.tsx';
import styles from './subtask-list.module.css';

/** Turns into a field, which stays for the next one until it is left empty. */
export function AddSubtask({ onAdd }: { onAdd: (title: string) => void }) {
  const [field, setField] = useState<'unused' | 'open' | 'left by a key'>('unused');
  const opener = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // Focus returns to the button only after a key. After a blur it has already gone elsewhere,
    // and must not be pulled back.
    if (field === 'left by a key') opener.current?.focus();
  }, [field]);

  const label = t('todos.subtasks.add');
  if (field === 'open')
    return (
      <NewSubtask
        label={label}
        onAdd={onAdd}
        onClose={(byKey) => setField(byKey ? 'left by a key' : 'unused')}
      />
    );
  return (
    <button ref={opener} type="button" className={styles.add} onClick={() => setField('open')}>
      <Icon name="plus" />
      {label}
    </button>
  );
}

interface NewSubtaskProps {
  label: string;
  onAdd: (title: string) => void;
  onClose: (byKey: boolean) => void;
}

function NewSubtask({ label, onAdd, onClose }: NewSubtaskProps) {
  const [title, setTitle] = useState('');
  /** What stands in the field and wasn't added: the field may go before it is drawn again. */
  const typed = useRef('');
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);

  function type(text: string) {
    typed.current = text;
    setTitle(text);
  }

  function add() {
    const subtask = typed.current.trim();
    // Emptied before it is handed on, so that Enter followed by a blur adds it once. Blank text is
    // dropped.
    type('');
    if (subtask) onAdd(subtask);
  }
  useLastWord(add);

  function press(event: KeyboardEvent) {
    // While an input method is composing, Enter confirms a word and mustn't add the subtask.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      // Escape discards: without emptying first, a blur as the field goes would add the text after
      // all.
      type('');
      onClose(true);
    } else if (event.key === 'Enter') {
      event.preventDefault();
      if (title.trim()) add();
      else onClose(true);
    }
  }

  return (
    <div className={styles.line}>
      <EmptyCircle />
      <input
        ref={field}
        className={styles.field}
        aria-label={label}
        placeholder={label}
        maxLength={MAX_TITLE}
        value={title}
        onChange={(event) => type(event.currentTarget.value)}
        onKeyDown={press}
        onBlur={() => {
          add();
          onClose(false);
        }}
      />
    </div>
  );
}
