import type { FocusEvent, PointerEvent } from 'react';
import { bridge } from '../bridge.ts';

/** Asks for the keyboard, and puts the caret in a field once the window can have it. */
export function takeKeys(field: () => HTMLElement | null): void {
  bridge.act('focusNotes');
  setTimeout(() => field()?.focus());
}

/**
 * What a text field gets: the window never takes the keyboard from the call by itself, only while somebody types in
 * it.
 */
export const TAKES_KEYS = {
  onPointerDown: ({ currentTarget }: PointerEvent<HTMLElement>) => takeKeys(() => currentTarget),
  onFocus: () => bridge.act('focusNotes'),
  onBlur({ relatedTarget }: FocusEvent) {
    if (!relatedTarget?.matches('input, textarea')) bridge.act('blurNotes');
  },
};
