import { IconButton } from '../../kit/controls/icon-button.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { MenuAction } from '../../kit/menus/menu-rows.tsx';
import { t } from '../../kit/translator.ts';

interface MoreMenuItem {
  label: string;
  onPick: () => void;
  /** A line parts it from those above. */
  apart?: boolean;
}

interface MoreMenuProps {
  /** What the row is about. */
  name: string;
  /** What isn't possible is left out. */
  items: readonly (MoreMenuItem | false | undefined)[];
}

/** What can be done with one row of a list. */
export function MoreMenu({ name, items }: MoreMenuProps) {
  const label = t('agents.more-for', { name });
  return (
    <Popover
      kind="menu"
      label={label}
      trigger={({ open, toggle }) => (
        <IconButton small icon="menuDots" label={label} opens="menu" expanded={open} onClick={toggle} />
      )}
    >
      {(close) =>
        items.map((item) => {
          if (!item) return null;
          const pick = () => {
            close();
            item.onPick();
          };
          return [
            item.apart && <hr key="line" />,
            <MenuAction key={item.label} onPick={pick}>
              {item.label}
            </MenuAction>,
          ];
        })
      }
    </Popover>
  );
}
