import { type MouseEvent, useEffect, useRef } from 'react';
import { formatListTime } from '../kit/formats/time.ts';
import { Icon } from '../kit/icons/icon.tsx';
import type { PictureName } from '../kit/icons/icons.ts';
import { t } from '../kit/translator.ts';
import styles from './search-palette.module.css';
import type { SearchResult } from './search-results.ts';

const PICTURES: Record<SearchResult['kind'], PictureName> = {
  session: 'sessions',
  chat: 'norivaRing',
  file: 'files',
  conversation: 'robot',
  dictation: 'mic',
  todo: 'todos',
};

interface ResultRowProps {
  id: string;
  result: SearchResult;
  selected: boolean;
  /** The pointer came to the row, not the row to the pointer. */
  onPoint: () => void;
  onClick: (event: MouseEvent) => void;
  onContextMenu: (event: MouseEvent) => void;
}

export function ResultRow({ id, result, selected, onPoint, onClick, onContextMenu }: ResultRowProps) {
  const { kind, title, snippet, createdAt } = result;
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (selected) row.current?.scrollIntoView({ block: 'nearest' });
  }, [selected]);

  const below = kind === 'dictation' ? t('dictation.title') : snippet;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the field above has the keys
    <div
      ref={row}
      id={id}
      className={styles.row}
      role="option"
      tabIndex={-1}
      aria-selected={selected}
      onMouseMove={selected ? undefined : onPoint}
      onClick={onClick}
      onContextMenu={onContextMenu}
    >
      <Icon name={PICTURES[kind]} />
      <span className={styles.words}>
        <strong>{title}</strong>
        {below && <span>{below}</span>}
      </span>
      <time dateTime={createdAt}>{formatListTime(createdAt)}</time>
    </div>
  );
}
