/** The keys that act on the current to-do from anywhere in the window, and those of the rows. */
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { meantElsewhere } from '../../kit/lists/list-keys.ts';
import { hasOpenLayer } from '../../kit/page/free-keys.ts';
import { isCommandKey } from '../../kit/platform.ts';

interface ListKeys {
  /** All that the section shows: its fields save by the key that completes. */
  section: RefObject<HTMLElement | null>;
  /** A draft is open, which that key adds from any of its fields. */
  isWriting: boolean;
  onComplete: () => void;
  /** One step up or down. Answers whether there was anything to do, as the two below. */
  onNudge: (step: 1 | -1) => boolean;
  onNest: () => boolean;
  onMoveOut: () => boolean;
  onCopy: () => void;
}

const FIELD = 'input, textarea, select, [contenteditable]';

export function useListKeys(options: ListKeys) {
  const { section, isWriting, onComplete, onNudge, onNest, onMoveOut, onCopy } = options;
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || event.isComposing || event.shiftKey || !isCommandKey(event)) return;
    if (event.key === 'Enter' && !event.altKey) {
      // Held down, it would tick the to-do off and on again.
      if (!event.repeat && !complete(event.target)) return;
    } else if (!event.altKey || !arrow(event)) return;
    event.preventDefault();
  });

  /**
   * Ticks off the chosen to-dos. In a field of its own the key saves what was typed; another's field or a dialog has
   * its own use for it.
   */
  function complete(target: EventTarget | null): boolean {
    const field = target instanceof Element ? target.closest<HTMLElement>(FIELD) : null;
    if (hasOpenLayer() || (field && !section.current?.contains(field))) return false;
    if (!isWriting && field?.matches('textarea')) field.blur();
    else onComplete();
    return true;
  }

  function arrow({ key, target }: KeyboardEvent): boolean {
    if (meantElsewhere(target, null)) return false;
    if (key === 'ArrowUp') return onNudge(-1);
    if (key === 'ArrowDown') return onNudge(1);
    if (key === 'ArrowRight') return onNest();
    return key === 'ArrowLeft' && onMoveOut();
  }

  /** Selected words are copied as they are. A field that was left still counts as the event's place. */
  const isForTodos = ({ defaultPrevented }: Event) =>
    !defaultPrevented &&
    !meantElsewhere(document.activeElement, null) &&
    getSelection()?.isCollapsed !== false;
  /** Copies the chosen to-dos, at a key or from the application's menu. */
  const copy = useEffectEvent((event: Event) => {
    if (!isForTodos(event)) return;
    event.preventDefault();
    onCopy();
  });
  /** Taken, it says that there is something to copy although no words are selected. */
  const offerCopy = useEffectEvent((event: Event) => {
    if (isForTodos(event)) event.preventDefault();
  });

  useEffect(() => {
    window.addEventListener('keydown', press);
    window.addEventListener('copy', copy);
    window.addEventListener('beforecopy', offerCopy);
    return () => {
      window.removeEventListener('keydown', press);
      window.removeEventListener('copy', copy);
      window.removeEventListener('beforecopy', offerCopy);
    };
  }, []);
}
