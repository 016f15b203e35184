import { Fragment, type ReactNode } from 'react';
import { Kbd } from '../../kit/controls/kbd.tsx';
import { Dot } from '../../kit/feedback/dot.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import styles from './action-menu.module.css';
import headers from './headers.module.css';
import { actionMenuPlace } from './menu-places.ts';

export interface ActionMenuItem {
  /** Where labels repeat: the same agent on two computers. */
  id?: string;
  icon?: ReactNode;
  label: string;
  /** A second line. */
  note?: string;
  /** The shortcut that does the same. */
  key?: string;
  state?: { on: boolean; label: string };
  /** A line stands before it. */
  separated?: boolean;
  run: () => void;
}

interface ActionMenuProps {
  label: string;
  items: readonly ActionMenuItem[];
  trigger: (state: { open: boolean; toggle: () => void }) => ReactNode;
}

export function ActionMenu({ label, items, trigger }: ActionMenuProps) {
  return (
    <Popover
      kind="menu"
      label={label.replace('…', '')}
      className={styles.menu}
      place={(anchor) => actionMenuPlace(anchor, items, window)}
      trigger={trigger}
    >
      {(close) =>
        items.map((item) => (
          <Fragment key={item.id ?? item.label}>
            {item.separated && <hr />}
            <Choice item={item} close={close} />
          </Fragment>
        ))
      }
    </Popover>
  );
}

function Choice({
  item: { icon, label, note, key, state, run },
  close,
}: {
  item: ActionMenuItem;
  close: () => void;
}) {
  function choose() {
    close();
    run();
  }

  return (
    <button type="button" role="menuitem" onClick={choose}>
      {icon}
      <span className={styles.words}>
        <span>{label}</span>
        {note && <small title={note}>{note}</small>}
      </span>
      {key && <Kbd>{key}</Kbd>}
      {state && (
        <span className={styles.state} role="img" aria-label={state.label} title={state.label}>
          <Dot tone={state.on ? 'success' : 'idle'} />
        </span>
      )}
    </button>
  );
}

/** The menu behind the small "+" of a heading. */
export function AddMenu({ label, title, items }: Omit<ActionMenuProps, 'trigger'> & { title: string }) {
  return (
    <ActionMenu
      label={label}
      items={items}
      trigger={({ open, toggle }) => (
        <button
          type="button"
          className={headers.small}
          aria-label={label}
          aria-haspopup="menu"
          aria-expanded={open}
          title={title}
          onClick={toggle}
        >
          <Icon name="plus" />
        </button>
      )}
    />
  );
}
