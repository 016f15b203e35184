/** The rows of a menu that the page draws itself, in a `Popover` of the kind "menu". */
import type { ReactNode } from 'react';
import { Icon } from '../icons/icon.tsx';
import styles from './menu-rows.module.css';

interface MenuRowProps {
  disabled?: boolean;
  onPick?: () => void;
  children: ReactNode;
}

export function MenuAction({ disabled, onPick, children }: MenuRowProps) {
  return (
    <button type="button" role="menuitem" disabled={disabled} onClick={onPick}>
      {children}
    </button>
  );
}

/** One of several entries, of which one holds. */
export function MenuChoice({ checked, disabled, onPick, children }: MenuRowProps & { checked: boolean }) {
  return (
    <button type="button" role="menuitemradio" aria-checked={checked} disabled={disabled} onClick={onPick}>
      <span className={styles.label}>{children}</span>
      {checked && <Icon name="check" />}
    </button>
  );
}

export function MenuGroup({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a menu holds groups, not sets of fields
    <div role="group" aria-label={caption}>
      <div className={styles.caption} aria-hidden="true">
        {caption}
      </div>
      {children}
    </div>
  );
}

/** What follows from a choice. */
export function MenuFoot({ children }: { children: string }) {
  return <div className={styles.foot}>{children}</div>;
}
