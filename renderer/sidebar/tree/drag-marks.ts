/** What a drag draws: a ghost of the row, and the line or the lit heading where it would land. */
import type { DropTarget } from './drop-targets.ts';
import styles from './tree.module.css';

export interface DragMarks {
  follow: (target: DropTarget | undefined, pointerY: number) => void;
  remove: () => void;
}

/** Where the dragged row's picture hangs: clear of the line, so that both are seen. */
const GHOST = { below: 10, inset: 28, narrower: 40 };

/**
 * Draws nothing at a position by itself: until follow is called, neither the ghost nor the line
 * has a vertical offset, so the caller follows straight after creating the marks.
 */
export function showDrag(row: HTMLElement, from: string): DragMarks {
  // Copied before the row is marked below, so the ghost doesn't carry data-drag-source.
  const ghost = ghostOf(row);
  const line = document.createElement('div');
  line.className = styles.line ?? '';
  document.body.append(ghost, line);
  row.toggleAttribute('data-drag-source', true);
  let lit: HTMLElement | undefined;

  // Keeps at most one heading lit: the old one is cleared before the new one is marked, and
  // undefined only clears.
  function light(heading: HTMLElement | undefined) {
    if (heading === lit) return;
    lit?.toggleAttribute('data-takes-drop', false);
    heading?.toggleAttribute('data-takes-drop', true);
    lit = heading;
  }

  return {
    follow(target, pointerY) {
      const y = target ? edgeOf(target) : pointerY;
      // The heading of the row's own group stays unlit, since a drop there changes nothing.
      light(target?.kind === 'into' && target.group !== from ? target.heading : undefined);
      // Over a heading whose bottom is at 120 the ghost hangs at 130; without a target it hangs 10
      // below the pointer.
      ghost.style.translate = `0 ${y + GHOST.below}px`;
      line.hidden = target?.kind !== 'line';
      if (target?.kind !== 'line') return;
      line.style.left = `${target.line.left + 4}px`;
      line.style.width = `${target.line.width - 8}px`;
      line.style.translate = `0 ${y - 1}px`;
    },
    remove() {
      // Everything here can run twice without harm, as it does when Escape is followed by the
      // release.
      light(undefined);
      ghost.remove();
      line.remove();
      row.toggleAttribute('data-drag-source', false);
    },
  };
}

function edgeOf(target: DropTarget): number {
  return target.kind === 'line' ? target.line.y : target.heading.getBoundingClientRect().bottom;
}

function ghostOf(row: HTMLElement): HTMLElement {
  const { left, width } = row.getBoundingClientRect();
  const copy = document.importNode(row, true);
  // With data-thread left on, a lookup by that attribute could take the copy for a real row.
  for (const name of ['data-thread', 'data-arrived']) copy.removeAttribute(name);
  const ghost = document.createElement('div');
  ghost.className = styles.ghost ?? '';
  ghost.inert = true;
  ghost.ariaHidden = 'true';
  ghost.style.left = `${left + GHOST.inset}px`;
  ghost.style.width = `${width - GHOST.narrower}px`;
  ghost.append(copy);
  return ghost;
}
