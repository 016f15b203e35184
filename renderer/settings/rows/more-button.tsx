import { useRef } from 'react';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { useMenu } from '../../kit/menus/use-menu.ts';
import { t } from '../../kit/translator.ts';

interface MoreButtonProps {
  /** What the row is about. */
  name: string;
  items: MenuEntry[];
  disabled?: boolean;
  onChoose: (id: string) => void;
}

/** What can be done with a row, in one of the system's own menus. */
export function MoreButton({ name, items, disabled, onChoose }: MoreButtonProps) {
  const openMenu = useMenu();
  const place = useRef<HTMLSpanElement>(null);
  return (
    <span ref={place}>
      <IconButton
        small
        icon="menuDots"
        label={t('agents.more-for', { name })}
        opens="menu"
        disabled={disabled}
        onClick={() => void openMenu({ currentTarget: place.current }, items, onChoose)}
      />
    </span>
  );
}
