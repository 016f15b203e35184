import { shortcutLabel } from '../formats/shortcut-label.ts';
import { Icon } from '../icons/icon.tsx';
import { withTransition } from '../look/motion.ts';
import { t } from '../translator.ts';
import styles from './column-handle.module.css';
import { EdgeHandle } from './edge-handle.tsx';

/** What moves an edge between two columns. Widths are pixels. */
export interface ColumnDivider {
  value: number;
  min: number;
  max: number;
  drag: (width: number) => void;
  step: (by: number) => void;
  reset: () => void;
  /** The pointer has let go. */
  commit: () => void;
  /** Hides the column. */
  collapse?: () => void;
}

interface ColumnHandleProps {
  edge: 'sidebar' | 'list' | 'pane';
  label: string;
  divider: ColumnDivider;
}

/** The edge of a column, with a knob where the column can be hidden. */
export function ColumnHandle({ edge, label, divider }: ColumnHandleProps) {
  const { value, min, max, drag, step, reset, commit, collapse } = divider;
  /** A pane has its edge on its left: it grows as that moves away from it. */
  const direction = edge === 'pane' ? -1 : 1;
  return (
    <div className={styles.edge} data-edge={edge}>
      <EdgeHandle
        lies="vertical"
        label={label}
        value={{ now: value, min, max, text: value === 0 ? t('ui.collapsed') : undefined }}
        onHold={() => (distance) => drag(value + direction * distance)}
        onLetGo={commit}
        onStep={(by) => step(direction * by)}
        onReset={reset}
      />
      {collapse && (
        <button
          type="button"
          className={styles.knob}
          aria-label={t('ui.hide-list')}
          title={t('ui.hide-list-shortcut', { shortcut: shortcutLabel('⌥⌘L') })}
          onClick={() => withTransition(collapse)}
        >
          <Icon name="chevronLeft" />
        </button>
      )}
    </div>
  );
}
