import type { ComponentProps } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './choice-button.module.css';

interface ChoiceButtonProps extends Omit<ComponentProps<'button'>, 'value'> {
  /** What is chosen. */
  value?: string;
  /** What there is to choose; for assistive technology, unless the button has a name of its own. */
  label?: string;
}

/** Shows what is chosen, and opens what there is to choose from. */
export function ChoiceButton({ value = '', label = '', ...rest }: ChoiceButtonProps) {
  const name = value ? t('todos.property', { name: label, value }) : label;
  return (
    <button aria-label={name} {...rest} type="button" className={styles.button} title={value || undefined}>
      <span>{value}</span>
      <Icon name="chevronDown" />
    </button>
  );
}
