import {
  type Dispatch,
  type ReactNode,
  type SetStateAction,
  useCallback,
  useDeferredValue,
  useMemo,
} from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import { textColumns } from '../code/text-columns.ts';
import { ViewerBar } from '../code/viewer-bar.tsx';
import { STEP } from './indent.ts';
import { JsonNode } from './json-node.tsx';
import styles from './json-rows.module.css';
import type { JsonDocument } from './load-json.ts';
import { MoreButton } from './more-button.tsx';
import { buildRows, type TreeRow } from './tree-rows.ts';
import { collapseAll, expandAll, setOpen, showMore, type TreeState } from './tree-state.ts';

/** Fill any window. The others follow as soon as these can be read. */
const FIRST_ROWS = 100;

const COLUMN = 7.3;
const PADDING = 60;

interface JsonTreeProps {
  document: JsonDocument;
  tree: TreeState;
  onChange: Dispatch<SetStateAction<TreeState>>;
  /** Stands at the start of the bar. */
  start: ReactNode;
}

export function JsonTree({ document, tree, onChange, start }: JsonTreeProps) {
  const all = useMemo(() => buildRows(document.value, tree), [document, tree]);
  const rows = useDeferredValue(all, all.slice(0, FIRST_ROWS));
  // Rows that aren't laid out yet can't tell the page how wide they are.
  const minWidth = useMemo(() => all.reduce((most, row) => Math.max(most, widthOf(row)), 0), [all]);
  const onOpen = useCallback(
    (path: string, open: boolean) => onChange((now) => setOpen(now, path, open)),
    [onChange],
  );
  const onMore = useCallback((path: string) => onChange((now) => showMore(now, path)), [onChange]);

  return (
    <>
      <ViewerBar start={start}>
        <Button kind="quiet" size="small" onClick={() => onChange(expandAll)}>
          {t('files.expand-all')}
        </Button>
        <Button kind="quiet" size="small" onClick={() => onChange(collapseAll)}>
          {t('files.collapse-all')}
        </Button>
      </ViewerBar>
      <section className={styles.tree} aria-label={t('files.contents')}>
        <div className={styles.rows} style={{ minWidth: `max(100%, ${minWidth}px)` }}>
          {rows.map((row) =>
            'hidden' in row ? (
              <MoreButton key={`${row.path}/…`} {...row} onMore={onMore} />
            ) : (
              <JsonNode key={row.path} {...row} onOpen={onOpen} />
            ),
          )}
        </div>
      </section>
    </>
  );
}

function widthOf(row: TreeRow): number {
  const columns = 'hidden' in row ? 0 : textColumns(`${row.label ?? ''}: ${row.text}`);
  return row.depth * STEP + columns * COLUMN + PADDING;
}
