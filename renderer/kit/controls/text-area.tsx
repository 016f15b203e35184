import type { ComponentProps } from 'react';
import styles from './text-field.module.css';

interface TextAreaProps extends ComponentProps<'textarea'> {
  /** Names the field for assistive technology, and stands in it while it is empty. */
  label: string;
}

/** A text field for more than a line. */
export function TextArea({ label, ...rest }: TextAreaProps) {
  return <textarea placeholder={label} {...rest} className={styles.area} aria-label={label} />;
}
