import type { ComponentProps } from 'react';
import styles from './text-field.module.css';

interface TextFieldProps extends ComponentProps<'input'> {
  /** Names the field for assistive technology and, without a placeholder, stands in it while it is empty. */
  label: string;
}

export function TextField({ label, placeholder = label, ...rest }: TextFieldProps) {
  return (
    <input
      spellCheck={false}
      {...rest}
      className={styles.field}
      placeholder={placeholder}
      aria-label={label}
    />
  );
}
