import type { KeyboardEvent, PointerEvent } from 'react';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { withTransition } from '../../kit/look/motion.ts';
import { t } from '../../kit/translator.ts';
import styles from './column-handle.module.css';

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

export const KEY_STEP = 16;
const ARROWS = new Map([
  ['ArrowLeft', -1],
  ['ArrowRight', 1],
]);

/** The edge of a column, to drag or to step with the arrow keys. It shows itself only while it is used. */
export function ColumnHandle({ edge, label, divider }: ColumnHandleProps) {
  const { value, min, max, collapse } = divider;
  /** A pane has its edge on its left: it grows as that moves away from it. */
  const direction = edge === 'pane' ? -1 : 1;

  function press({ button, clientX: start, currentTarget, pointerId }: PointerEvent<HTMLDivElement>) {
    if (button !== 0) return;
    // The cursor stays, and a frame under it hears nothing. The window listens, since the edge may go meanwhile.
    currentTarget.setPointerCapture(pointerId);
    const drag = new AbortController();
    const { signal } = drag;
    const end = () => {
      drag.abort();
      divider.commit();
    };
    window.addEventListener(
      'pointermove',
      ({ clientX }) => divider.drag(value + direction * (clientX - start)),
      { signal },
    );
    window.addEventListener('pointerup', end, { signal });
    window.addEventListener('pointercancel', end, { signal });
  }

  function arrow(event: KeyboardEvent) {
    const way = ARROWS.get(event.key);
    if (way === undefined) return;
    event.preventDefault();
    divider.step(way * direction * KEY_STEP);
  }

  return (
    <div className={styles.edge} data-edge={edge}>
      {/* biome-ignore lint/a11y/useSemanticElements: a rule can't be moved */}
      <div
        className={styles.handle}
        role="separator"
        aria-orientation="vertical"
        aria-label={label}
        aria-valuenow={value}
        aria-valuemin={min}
        aria-valuemax={max}
        aria-valuetext={value === 0 ? t('ui.collapsed') : undefined}
        tabIndex={0}
        onPointerDown={press}
        onKeyDown={arrow}
        onDoubleClick={divider.reset}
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
