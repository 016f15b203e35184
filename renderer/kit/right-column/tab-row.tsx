import { type ReactNode, useId, useLayoutEffect, useRef } from 'react';
import { Icon } from '../icons/icon.tsx';
import styles from './tab-row.module.css';

interface TabRowProps {
  label: string;
  /** Which tab is selected, and how many there are: the row scrolls to it when either changes. */
  selected: string | number | undefined;
  count: number;
  children: ReactNode;
}

/** A row of tabs, as many as there are. */
export function TabRow({ label, selected, count, children }: TabRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLSpanElement>(null);
  // A tab list may hold nothing but tabs. So it owns them by their ids, and their close buttons stand outside it.
  useLayoutEffect(() => {
    const tabs = [...(row.current?.querySelectorAll('[role="tab"]') ?? [])];
    list.current?.setAttribute('aria-owns', tabs.map(({ id }) => id).join(' '));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: they move the selected tab
  useLayoutEffect(() => keepSelectedInSight(row.current), [selected, count]);
  return (
    <div ref={row} className={styles.row} data-tab-row={label}>
      <span ref={list} className={styles.list} role="tablist" aria-label={label} />
      {children}
    </div>
  );
}

/**
 * Keeps the selected tab in sight, also when the row is resized, or the tab grows with a name that had to be read
 * first. Answers how to stop.
 */
function keepSelectedInSight(row: Element | null) {
  const tab = row?.querySelector('[aria-selected="true"]')?.parentElement;
  if (!row || !tab) return undefined;
  const sizes = new ResizeObserver(() => tab.scrollIntoView({ block: 'nearest', inline: 'nearest' }));
  for (const element of [row, tab]) sizes.observe(element);
  return () => sizes.disconnect();
}

interface ClosableTabProps {
  label: ReactNode;
  /** The whole label, where it may be cut. */
  hint?: string;
  count?: number;
  selected: boolean;
  onSelect: () => void;
  /** Without one the tab stays. */
  close?: {
    label: string;
    /** The button's name is its label, then that of the tab. */
    joined?: true;
    hint: string;
    onClose: () => void;
  };
}

/** One tab of a row. The middle button of a mouse closes it, as everywhere. */
export function ClosableTab({ label, hint, count, selected, onSelect, close }: ClosableTabProps) {
  const id = useId();
  return (
    <div
      className={styles.tab}
      data-selected={selected || undefined}
      role="presentation"
      onAuxClick={({ button }) => button === 1 && close?.onClose()}
    >
      <button type="button" role="tab" id={id} aria-selected={selected} title={hint} onClick={onSelect}>
        <span id={`${id}-label`}>{label}</span>
        {count !== undefined && <span className={styles.count}>{count}</span>}
      </button>
      {close && (
        <button
          type="button"
          className={styles.close}
          id={`${id}-close`}
          aria-label={close.label}
          aria-labelledby={close.joined && `${id}-close ${id}-label`}
          title={close.hint}
          onClick={close.onClose}
        >
          <Icon name="close" />
        </button>
      )}
    </div>
  );
}
