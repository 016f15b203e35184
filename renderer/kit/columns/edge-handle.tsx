import type { KeyboardEvent, PointerEvent } from 'react';
import styles from './edge-handle.module.css';

const KEY_STEP = 16;

const ARROWS = {
  vertical: new Map([
    ['ArrowLeft', -KEY_STEP],
    ['ArrowRight', KEY_STEP],
  ]),
  horizontal: new Map([
    ['ArrowUp', -KEY_STEP],
    ['ArrowDown', KEY_STEP],
  ]),
};

interface EdgeHandleProps {
  /** How the edge lies: an upright one is dragged sideways. */
  lies: 'vertical' | 'horizontal';
  label: string;
  value?: { now: number; min: number; max: number; text?: string };
  /** The pointer has taken hold of the edge. Answers what to do with each distance from there. */
  onHold: () => (distance: number) => void;
  onLetGo?: () => void;
  onStep: (by: number) => void;
  onReset: () => void;
}

/** Lies over an edge, to drag it or to step it with the arrow keys. It shows itself only while it is used. */
export function EdgeHandle({ lies, label, value, onHold, onLetGo, onStep, onReset }: EdgeHandleProps) {
  const place = lies === 'vertical' ? 'clientX' : 'clientY';

  function press(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return;
    const { [place]: start, currentTarget, pointerId } = event;
    const move = onHold();
    // The cursor stays, and a frame under it hears nothing. The window listens, since the edge may go meanwhile.
    currentTarget.setPointerCapture(pointerId);
    const drag = new AbortController();
    const { signal } = drag;
    const end = () => {
      drag.abort();
      onLetGo?.();
    };
    window.addEventListener('pointermove', ({ [place]: now }) => move(now - start), { signal });
    window.addEventListener('pointerup', end, { signal });
    window.addEventListener('pointercancel', end, { signal });
  }

  function arrow(event: KeyboardEvent) {
    const by = ARROWS[lies].get(event.key);
    if (by === undefined) return;
    event.preventDefault();
    onStep(by);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
    <div
      className={styles.handle}
      role="separator"
      aria-orientation={lies}
      aria-label={label}
      aria-valuenow={value?.now}
      aria-valuemin={value?.min}
      aria-valuemax={value?.max}
      aria-valuetext={value?.text}
      tabIndex={0}
      onPointerDown={press}
      onKeyDown={arrow}
      onDoubleClick={onReset}
    />
  );
}
