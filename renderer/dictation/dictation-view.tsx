/*
 * Puts the list of dictations beside the one that is selected. The rows read so far are filtered,
 * then grouped by day, and their ids in the same order drive the selection. Which one is selected
 * is owned by the caller: it comes in as an id and a new choice goes out through `onSelect`. The
 * detail pane gets only that id and the count of changes, and reads the dictation itself. List and
 * pane share one set of row actions, whose own interface is drawn once, after the page.
 */
import { useEffect, useMemo, useRef } from 'react';
import { ListPage } from '../kit/columns/list-page.tsx';
import { Toolbar } from '../kit/columns/toolbar.tsx';
import { Button } from '../kit/controls/button.tsx';
import { ErrorNotice } from '../kit/feedback/error-notice.tsx';
import { ListTitle } from '../kit/lists/list-title.tsx';
import { findRow } from '../kit/lists/row-focus.ts';
import { useListSelection } from '../kit/lists/use-list-selection.ts';
import { usePageTitle } from '../kit/page/page-title.tsx';
import { useToday } from '../kit/page/use-today.ts';
import { t } from '../kit/translator.ts';
import { DetailPane } from './detail/detail-pane.tsx';
import styles from './dictation-view.module.css';
import { groupByDay, isListed } from './dictation-words.ts';
import { DictationRows } from './list/dictation-rows.tsx';
import { useHistory } from './use-history.ts';
import { useRowActions } from './use-row-actions.tsx';

interface DictationViewProps {
  selectedId?: string;
  onSelect: (id: string) => void;
  onOpenSettings: () => void;
}

/**
 * Looked up once as the module loads, so the language must be settled before then.
 */
const TITLE = t('dictation.title');

/** Everything that was dictated, newest first, and what became of each. */
export function DictationView({ selectedId, onSelect, onOpenSettings }: DictationViewProps) {
  usePageTitle(TITLE);
  const { shown, changes, readAgain, showMore } = useHistory();
  // Undefined until the rows are there, which keeps "not read yet" apart from "read, and empty".
  const all = shown.status === 'ready' ? shown.rows : undefined;
  // The empty fallback is made inside the memo. Outside it would be a new array on each drawing,
  // and the groups and the order would be worked out anew every time.
  const rows = useMemo(() => (all ?? []).filter(isListed), [all]);
  const today = useToday();
  const groups = useMemo(() => groupByDay(rows, today), [rows, today]);
  const order = useMemo(() => rows.map(({ id }) => id), [rows]);
  const listRef = useRef<HTMLDivElement>(null);
  const actions = useRowActions();
  const selection = useListSelection({
    order,
    selectedId,
    onSelect,
    listRef,
    multi: false,
    defaultFirst: false,
  });

  const isReady = all !== undefined;
  // Before the rows are ready there is nothing to scroll to, hence the wait for `isReady`. The
  // rows aren't a dependency, so showing more of them doesn't pull the list back to the selection.
  // "nearest" leaves a row that is already in view where it is.
  useEffect(() => {
    const list = listRef.current;
    if (isReady && list && selectedId) findRow(list, selectedId)?.scrollIntoView({ block: 'nearest' });
  }, [isReady, selectedId]);

  // The pane's key is the selected id, so another selection mounts a new pane that starts out
  // reading. Without it the former dictation would stay up until the next answer came, and for
  // good once nothing is selected.
  return (
    <>
      <ListPage
        resizeLabel={t('dictation.resize-list')}
        list={
          <>
            <Toolbar>
              <ListTitle title={TITLE} />
            </Toolbar>
            {shown.status === 'error' && (
              <ErrorNotice message={t('dictation.load-failed')} onRetry={readAgain} />
            )}
            {isReady && (
              <div className={styles.scroller}>
                {rows.length > 0 && (
                  <DictationRows {...{ listRef, groups, selectedId, selection, actions }} />
                )}
                {shown.status === 'ready' && shown.next !== undefined && (
                  <Button kind="quiet" size="small" onClick={showMore}>
                    {t('dictation.show-more')}
                  </Button>
                )}
              </div>
            )}
          </>
        }
      >
        <DetailPane
          key={selectedId ?? ''}
          id={selectedId}
          changes={changes}
          isEmpty={isReady && rows.length === 0}
          actions={actions}
          onOpenSettings={onOpenSettings}
        />
      </ListPage>
      {actions.ui}
    </>
  );
}
