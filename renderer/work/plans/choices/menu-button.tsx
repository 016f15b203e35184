import type { ReactNode } from 'react';
import { Button } from '../../../kit/controls/button.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { Popover } from '../../../kit/layers/popover.tsx';
import styles from './menu-button.module.css';

export interface MenuButtonProps {
  text: string;
  /** The menu's name. */
  label: string;
  /** The button's name, where its words alone don't say what they are about. */
  name?: string;
  kind?: 'secondary' | 'quiet';
  above?: boolean;
  disabled?: boolean;
  children: (close: () => void) => ReactNode;
}

/** A small button with a menu. */
export function MenuButton({ text, label, name, kind, above, disabled, children }: MenuButtonProps) {
  return (
    <Popover
      kind="menu"
      label={label}
      above={above}
      trigger={({ open, toggle }) => (
        <Button
          kind={kind}
          size="small"
          aria-label={name}
          aria-haspopup="menu"
          aria-expanded={open}
          disabled={disabled}
          onClick={toggle}
        >
          {text}
          <Icon name="chevronDown" className={styles.chevron} />
        </Button>
      )}
    >
      {children}
    </Popover>
  );
}
