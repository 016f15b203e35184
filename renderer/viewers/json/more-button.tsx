import { language, t } from '../../kit/translator.ts';
import { indentOf } from './indent.ts';
import styles from './json-rows.module.css';
import type { MoreRow } from './tree-rows.ts';
import { PAGE } from './tree-state.ts';

interface MoreButtonProps extends MoreRow {
  onMore: (path: string) => void;
}

export function MoreButton({ path, depth, hidden, onMore }: MoreButtonProps) {
  const count = (rows: number) => ({ count: rows.toLocaleString(language) });
  return (
    <button
      type="button"
      className={styles.row}
      data-more
      style={indentOf(depth)}
      onClick={() => onMore(path)}
    >
      {t('files.show-more', count(Math.min(hidden, PAGE)))}
      {hidden > PAGE && <span className={styles.left}>{t('files.left', count(hidden))}</span>}
    </button>
  );
}
