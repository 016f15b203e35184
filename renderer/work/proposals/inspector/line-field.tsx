import type { ComponentProps, KeyboardEvent } from 'react';
import styles from './brief-list.module.css';

interface LineFieldProps extends Pick<ComponentProps<'textarea'>, 'placeholder' | 'readOnly' | 'autoFocus'> {
  label: string;
  value: string;
  onType: (text: string) => void;
  onLeave: () => void;
  onEnter: (field: HTMLElement) => void;
  onEscape: (field: HTMLElement) => void;
}

/** One line of a brief. It takes no line break, but wraps: a line may be several sentences long. */
export function LineField({ label, onType, onLeave, onEnter, onEscape, ...rest }: LineFieldProps) {
  function press(event: KeyboardEvent<HTMLElement>) {
    const { key, currentTarget, nativeEvent } = event;
    if (nativeEvent.isComposing || (key !== 'Enter' && key !== 'Escape')) return;
    event.preventDefault();
    (key === 'Enter' ? onEnter : onEscape)(currentTarget);
  }

  return (
    <textarea
      {...rest}
      rows={1}
      className={styles.field}
      aria-label={label}
      aria-multiline={false}
      onChange={({ target }) => onType(target.value.replace(/\n+/g, ' '))}
      onKeyDown={press}
      onBlur={({ target }) => {
        // A look into another window doesn't end a half-written line.
        if (document.activeElement !== target) onLeave();
      }}
    />
  );
}
