import {
  type KeyboardEvent as ReactKeyboardEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from 'react';
import { findMatches, type Match, rangesByLine } from './matches.ts';

const NO_MATCHES: readonly Match[] = [];

/** Finding a text in the lines that are shown. The query outlives the bar, so that the next search begins with it. */
export function useFind(lines: readonly string[], region: RefObject<HTMLElement | null>) {
  const [isOpen, setOpen] = useState(false);
  const [query, setQuery] = useState('');
  const [wanted, setIndex] = useState(0);
  const field = useRef<HTMLInputElement>(null);
  const before = useRef<Element>(null);
  const matches = useMemo(() => (isOpen ? findMatches(lines, query) : NO_MATCHES), [isOpen, lines, query]);
  // The file may have been read again, and hold fewer of them.
  const index = Math.min(wanted, Math.max(matches.length - 1, 0));
  const ranges = useMemo(() => rangesByLine(matches, index), [matches, index]);

  function open() {
    if (!isOpen) before.current = document.activeElement;
    setOpen(true);
    field.current?.focus();
    // Where it has the focus already, the key is for another query.
    field.current?.select();
  }

  function close() {
    setOpen(false);
    const last = before.current;
    const isThere = last instanceof HTMLElement && last.isConnected && last !== document.body;
    (isThere ? last : region.current)?.focus();
  }

  /** The viewer that has the focus hears the key first, and any other one only where none has it. */
  function openByKey(event: KeyboardEvent | ReactKeyboardEvent) {
    const isFind = event.key.toLowerCase() === 'f' && (event.metaKey || event.ctrlKey);
    if (
      !isFind ||
      event.shiftKey ||
      event.altKey ||
      event.defaultPrevented ||
      !region.current?.checkVisibility()
    )
      return;
    event.preventDefault();
    open();
  }
  const hear = useEffectEvent(openByKey);
  useEffect(() => {
    const press = (event: KeyboardEvent) => hear(event);
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);

  return {
    isOpen,
    query,
    index,
    matches,
    ranges,
    field,
    openByKey,
    close,
    toggle: () => (isOpen ? close() : open()),
    ask(next: string) {
      setQuery(next);
      setIndex(0);
    },
    step(by: 1 | -1) {
      const { length } = matches;
      if (length > 0) setIndex((index + by + length) % length);
    },
  };
}

export type Find = ReturnType<typeof useFind>;
