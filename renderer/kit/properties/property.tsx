/** What an inspector says of its item: names in one column, values in the other. */
import type { ReactNode } from 'react';
import { Icon } from '../icons/icon.tsx';
import { Popover } from '../layers/popover.tsx';
import { t } from '../translator.ts';
import styles from './property.module.css';

export function Properties({ children }: { children: ReactNode }) {
  return <dl className={styles.properties}>{children}</dl>;
}

interface PropertyRowProps {
  name: string;
  /** The value stands under its name and has the whole width. */
  stacked?: boolean;
  children: ReactNode;
}

/** A value that is only shown, or that brings its own control. */
export function PropertyRow({ name, stacked, children }: PropertyRowProps) {
  return (
    <div className={styles.row} data-stacked={stacked || undefined}>
      <dt>{name}</dt>
      <dd>{children}</dd>
    </div>
  );
}

interface PropertyProps {
  name: string;
  /** What assistive technology calls the value, where its name alone doesn't say enough. */
  label?: string;
  value?: string;
  /** Nobody has confirmed the value. */
  isGuess?: boolean;
  /** Stands in for a value that is missing. */
  unset?: string;
  /** It depends on a due date, and there is none. */
  disabled?: boolean;
  /** What the popover holds. */
  children: (close: () => void) => ReactNode;
}

/** A value that is changed in a popover. */
export function Property(props: PropertyProps) {
  const { name, value, isGuess, unset = '', disabled, children } = props;
  const shown = value ?? unset;
  const { label = t('todos.property', { name, value: shown }) } = props;
  return (
    <PropertyRow name={name}>
      <Popover
        label={name}
        trigger={({ open, toggle }) => (
          <button
            type="button"
            className={styles.value}
            data-unset={value === undefined || undefined}
            data-guess={isGuess || undefined}
            aria-label={label}
            aria-haspopup="dialog"
            aria-expanded={open}
            title={disabled ? t('todos.set-due-first') : undefined}
            disabled={disabled}
            onClick={toggle}
          >
            <span>{shown}</span>
            <Icon name="chevronDown" />
          </button>
        )}
      >
        {children}
      </Popover>
    </PropertyRow>
  );
}
