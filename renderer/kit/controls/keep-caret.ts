import type { MouseEvent } from 'react';

/**
 * For a button that goes when it is pressed, and would take the focus along: the caret stays in its field, for the
 * words that are typed next.
 */
export function keepCaret(event: MouseEvent): void {
  event.preventDefault();
}
