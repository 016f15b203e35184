import { type KeyboardEvent, memo } from 'react';
import { indentOf } from './indent.ts';
import styles from './json-rows.module.css';
import { LongText } from './long-text.tsx';
import type { NodeRow } from './tree-rows.ts';

interface JsonNodeProps extends NodeRow {
  onOpen: (path: string, open: boolean) => void;
}

export const JsonNode = memo(function JsonNode(row: JsonNodeProps) {
  const { path, depth, label, kind, text, open, onOpen } = row;
  const content = (
    <>
      {label !== undefined && <span className={styles.label}>{label}: </span>}
      <span data-kind={kind}>
        <LongText>{text}</LongText>
      </span>
    </>
  );
  if (open === undefined)
    return (
      <div className={styles.row} style={indentOf(depth)}>
        {content}
      </div>
    );

  function press(event: KeyboardEvent) {
    if (event.key !== (open ? 'ArrowLeft' : 'ArrowRight')) return;
    event.preventDefault();
    onOpen(path, !open);
  }

  return (
    <button
      type="button"
      className={styles.row}
      style={indentOf(depth)}
      aria-expanded={open}
      onClick={() => onOpen(path, !open)}
      onKeyDown={press}
    >
      {content}
    </button>
  );
});
