/** The controls in a list's title row. */
import { useRef } from 'react';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { Button } from '../controls/button.tsx';
import { IconButton } from '../controls/icon-button.tsx';
import { useMenu } from '../menus/use-menu.ts';
import { t } from '../translator.ts';
import styles from './list-options.module.css';

interface SortDiscProps {
  label: string;
  items: MenuEntry[];
  onChoose: (id: string) => void;
  /**
   * Makes the whole anchor inert, so that the button takes neither clicks nor the focus.
   */
  disabled?: boolean;
}

export function SortDisc({ label, items, onChoose, disabled }: SortDiscProps) {
  // The menu is opened with this span as its target, not with the button that was clicked.
  const anchor = useRef<HTMLSpanElement>(null);
  const openMenu = useMenu();
  return (
    <span ref={anchor} className={styles.anchor} inert={disabled}>
      <IconButton
        icon="sort"
        label={label}
        onClick={() => openMenu({ currentTarget: anchor.current }, items, onChoose)}
      />
    </span>
  );
}

interface ListOptionsProps {
  /** Rows are being picked: the menu gives way to the way out. */
  selecting: boolean;
  onStart: () => void;
  onDone: () => void;
  /** What only this list offers. */
  extra?: MenuEntry[];
  /**
   * Hears of the extra entries only. None of them may have the id "select", which starts the
   * picking instead.
   */
  onChoose?: (id: string) => void;
}

/**
 * While rows are being picked this is a single button that ends it. Otherwise it's a menu, with
 * the entry that starts the picking ahead of the extra ones.
 */
export function ListOptions({ selecting, onStart, onDone, extra = [], onChoose }: ListOptionsProps) {
  const anchor = useRef<HTMLSpanElement>(null);
  const openMenu = useMenu();

  // Has to stay below the hooks: React needs the same ones in the same order, whether rows are
  // being picked or not.
  if (selecting)
    return (
      <Button size="small" title={t('list.leave-select')} onClick={onDone}>
        {t('common.cancel')}
      </Button>
    );
  const choose = (id: string) => (id === 'select' ? onStart() : onChoose?.(id));
  return (
    <span ref={anchor} className={styles.anchor}>
      <IconButton
        icon="menuDots"
        label={t('list.options')}
        onClick={() =>
          openMenu(
            { currentTarget: anchor.current },
            [{ id: 'select', label: t('list.select') }, ...extra],
            choose,
          )
        }
      />
    </span>
  );
}
