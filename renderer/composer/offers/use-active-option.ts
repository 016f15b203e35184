import { type RefObject, useLayoutEffect } from 'react';
import type { FieldHandle } from '../field/field-editor.ts';

export type FieldRef = RefObject<FieldHandle | null>;

/** The focus stays in the field, so the field tells assistive technology which option of the list is meant. */
export function useActiveOption(field: FieldRef, listId: string, optionId: string | undefined) {
  useLayoutEffect(() => {
    const element = field.current?.element();
    if (!element) return;
    element.setAttribute('aria-controls', listId);
    if (optionId) element.setAttribute('aria-activedescendant', optionId);
    return () => {
      element.removeAttribute('aria-controls');
      element.removeAttribute('aria-activedescendant');
    };
  }, [field, listId, optionId]);
}
