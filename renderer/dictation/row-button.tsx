import { useRef } from 'react';
import type { Anchor } from '../../main/shell/windows/window-records.ts';
import { IconButton } from '../kit/controls/icon-button.tsx';
import type { PictureName } from '../kit/icons/icons.ts';
import styles from './row-button.module.css';

const MENU_GAP = 4;

interface RowButtonProps {
  icon: PictureName;
  label: string;
  opens?: 'menu';
  /** Is given the place for a menu under the button. */
  onClick: (anchor: Anchor) => void;
}

export function RowButton({ onClick, ...button }: RowButtonProps) {
  const place = useRef<HTMLSpanElement>(null);
  function press() {
    const { left = 0, bottom = 0 } = place.current?.getBoundingClientRect() ?? {};
    onClick({ x: Math.round(left), y: Math.round(bottom) + MENU_GAP });
  }
  return (
    <span ref={place} className={styles.place}>
      <IconButton {...button} small onClick={press} />
    </span>
  );
}
