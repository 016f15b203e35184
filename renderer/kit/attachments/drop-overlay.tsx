import { Icon } from '../icons/icon.tsx';
import styles from './drop-overlay.module.css';

interface DropOverlayProps {
  title: string;
  /** What may be dropped. */
  limits?: string;
}

/** Lies over a positioned element while files are held over it, and lets them through to what is below. */
export function DropOverlay({ title, limits }: DropOverlayProps) {
  return (
    <div className={styles.overlay} aria-hidden="true" data-drop-overlay>
      <Icon name="plus" />
      <strong>{title}</strong>
      {limits && <span>{limits}</span>}
    </div>
  );
}
