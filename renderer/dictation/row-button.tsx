import { useRef } from 'react';
import type { Anchor } from '../../main/shell/windows/window-records.ts';
import { IconButton } from '../kit/controls/icon-button.tsx';
import type { PictureName } from '../kit/icons/icons.ts';
import { below } from '../kit/menus/use-menu.ts';
import styles from './row-button.module.css';

interface RowButtonProps {
  icon: PictureName;
  label: string;
  opens?: 'menu';
  /** Is given the place for a menu under the button. */
  onClick: (anchor: Anchor) => void;
}

export function RowButton({ onClick, ...button }: RowButtonProps) {
  const place = useRef<HTMLSpanElement>(null);
  return (
    <span ref={place} className={styles.place}>
      <IconButton {...button} small onClick={() => place.current && onClick(below(place.current))} />
    </span>
  );
}
