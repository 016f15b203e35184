/*
 * Builds the panel's menus from a container, its items and titled groups of items. The container
 * handles the keys pressed inside it, and an item closes the menu before it runs its own action.
 * Which menu is open is kept in the page's `more` store and not here.
 */
import { type ReactNode, useId } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import { pressAmongChoices } from '../../kit/layers/menu-keys.ts';
import { page } from '../page.ts';
import styles from './menu.module.css';

interface MenuProps {
  label: string;
  className?: string;
  children: ReactNode;
}

/** Unlike the kit's menu it takes no focus when it opens: the keyboard stays with the call. */
export function Menu({ label, className, children }: MenuProps) {
  // Key presses reach this handler once something inside the menu has the focus. Escape closes the
  // menu, and other keys go to the kit's handler together with the menu's element.
  return (
    <div
      role="menu"
      aria-label={label}
      className={className ? `${styles.menu} ${className}` : styles.menu}
      onKeyDown={({ currentTarget, nativeEvent, key }) =>
        key === 'Escape' ? page.closeMore() : pressAmongChoices(currentTarget, nativeEvent)
      }
    >
      {children}
    </div>
  );
}

interface MenuItemProps {
  label: string;
  subtitle?: string;
  /** Makes it one of several choices. */
  checked?: boolean;
  danger?: boolean;
  submenu?: boolean;
  action: () => void;
}

export function MenuItem({ label, subtitle, checked, danger, submenu, action }: MenuItemProps) {
  // `false` and `undefined` differ here: an unchecked choice is still a radio item, while an item
  // without `checked` is a plain one.
  const role =
    checked === undefined ? { role: 'menuitem' } : { role: 'menuitemradio', 'aria-checked': checked };
  return (
    <button
      {...role}
      type="button"
      className={styles.item}
      data-danger={danger}
      aria-haspopup={submenu && 'menu'}
      onClick={() => {
        // Must come before the action, which may itself set the next step. The microphone item
        // sets `devices`; were the store cleared afterwards, that submenu would close at once.
        page.more.set(undefined);
        action();
      }}
    >
      {checked !== undefined && <Icon name="check" className={styles.check} />}
      <span className={styles.words}>
        {label}
        {subtitle && <small>{subtitle}</small>}
      </span>
      {submenu && <Icon name="chevronRight" />}
    </button>
  );
}

export function MenuSection({ title, children }: { title: string; children: ReactNode }) {
  // Several sections can stand in one menu, and each needs an id of its own for its title to label
  // the right group.
  const id = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a menu holds no fieldset
    <div role="group" aria-labelledby={id}>
      <p id={id} className={styles.title}>
        {title}
      </p>
      {children}
    </div>
  );
}
