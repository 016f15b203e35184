/*
 * Draws the page for browsing apps: a search field above either the arranged groups or the matches
 * of a query, with a sheet for the app that was opened. The typed text and the opened entry live
 * in the page, while the catalog comes from the parent and the connecting state from useConnect.
 * Groups is memoized, so the page keeps its groups and its open callback stable between
 * keystrokes.
 */
import { memo, useCallback, useMemo, useState } from 'react';
import type { ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { Button } from '../../kit/controls/button.tsx';
import { SearchField } from '../../kit/controls/search-field.tsx';
import { Empty } from '../../kit/feedback/empty.tsx';
import { LongList } from '../../kit/long-lists/long-list.tsx';
import { t } from '../../kit/translator.ts';
import { Alert, Note, Rows, Section } from '../rows/section.tsx';
import { arrangedCatalog, type ConnectorGroup } from './arranged-catalog.ts';
import { ConnectorSheet } from './connector-sheet.tsx';
import styles from './connectors.module.css';
import { SkeletonRows } from './skeleton-rows.tsx';
import { Tile } from './tile.tsx';
import { useConnect } from './use-connect.ts';
import type { HeldCatalog } from './use-connector-catalog.ts';
import { isSearch, useConnectorSearch } from './use-connector-search.ts';

const NO_GROUPS: readonly ConnectorGroup[] = [];

/** Every app that can be connected. */
export function ConnectorCatalogPage({ held }: { held: HeldCatalog }) {
  const { catalog, failed, reload } = held;
  const [text, setText] = useState('');
  // Holds the entry as it was when its tile was chosen. The sheet is given newest(opened) instead,
  // so that it follows later changes to the catalog.
  const [opened, setOpened] = useState<ConnectorEntry>();
  const connecting = useConnect(held);
  /** An open sheet says itself why an account couldn't be changed. */
  const problem = (opened ? undefined : held.problem) ?? connecting.problem;
  // The field keeps the text as typed and only the query is trimmed: " mail " searches for "mail",
  // and spaces alone leave the groups in place without the note on the minimum length.
  const query = text.trim();
  // Taken out of held so that open depends on this function alone and not on the whole object,
  // which would otherwise renew the callback and draw Groups again.
  const { dismissProblem } = held;
  const open = useCallback(
    (entry: ConnectorEntry) => {
      // The sheet shows held.problem, so one left from an earlier change would seem to belong to
      // the app now opened.
      dismissProblem();
      setOpened(entry);
    },
    [dismissProblem],
  );
  // Stands above the early returns because hooks must run in the same order on each render, also
  // while there is no catalog.
  const groups = useMemo(() => (catalog ? arrangedCatalog(catalog) : NO_GROUPS), [catalog]);

  // Checked before the catalog, so a failure replaces the page even if a catalog is held.
  if (failed) return <Unavailable onRetry={reload} />;
  if (!catalog)
    return (
      <Rows>
        <SkeletonRows />
      </Rows>
    );
  /** The catalog knows how an app stands now; what was found may be an app that it doesn't list. */
  const newest = (entry: ConnectorEntry) =>
    catalog.connectors.find(({ slug }) => slug === entry.slug) ?? entry;
  return (
    <>
      <div className={styles.search}>
        <SearchField
          label={t('connectors.search-label')}
          placeholder={t('connectors.search-placeholder')}
          value={text}
          onChange={setText}
        />
        {query !== '' && !isSearch(query) && <Note>{t('connectors.search-minimum')}</Note>}
        {problem && <Alert>{problem}</Alert>}
      </div>
      {isSearch(query) ? (
        <Matches query={query} newest={newest} busy={connecting.busy} onOpen={open} />
      ) : (
        <Groups groups={groups} count={catalog.connectors.length} busy={connecting.busy} onOpen={open} />
      )}
      {opened && (
        <ConnectorSheet
          entry={newest(opened)}
          held={held}
          connecting={connecting}
          onClose={() => setOpened(undefined)}
        />
      )}
    </>
  );
}

interface TilesProps {
  /** The slug of the app that is being connected. */
  busy?: string;
  onOpen: (entry: ConnectorEntry) => void;
}

interface GroupsProps extends TilesProps {
  groups: readonly ConnectorGroup[];
  /**
   * Counts apps, not tiles: a popular app listed in two sections has four tiles, one of them under
   * all apps, but counts once.
   */
  count: number;
}

/** A letter typed above it doesn't draw the catalog again. */
const Groups = memo(function Groups({ groups, count, busy, onOpen }: GroupsProps) {
  return (
    <>
      {groups.map(({ id, caption, entries }) => (
        <Section key={id} caption={caption}>
          <Tiles entries={entries} busy={busy} onOpen={onOpen} />
        </Section>
      ))}
      <Note>{t('connectors.end-of-catalog', { count })}</Note>
    </>
  );
});

interface MatchesProps extends TilesProps {
  query: string;
  /**
   * Swaps a found app for the catalog's own entry where there is one, so that its tile shows the
   * present connection.
   */
  newest: (entry: ConnectorEntry) => ConnectorEntry;
}

function Matches({ query, newest, busy, onOpen }: MatchesProps) {
  const found = useConnectorSearch(query);
  // Nothing is drawn until the search has something to tell; after that, a missing result means
  // that it failed.
  if (!found) return null;
  // No onRetry is passed, so this notice has no button, unlike the one for a catalog that failed
  // to load.
  if (!found.result) return <Unavailable />;
  const { connectors, totalItems } = found.result;
  if (connectors.length === 0)
    return (
      <Empty title={t('connectors.no-results-title', { query })}>
        {t('connectors.no-results-description')}
      </Empty>
    );
  return (
    <Section label={t('connectors.matches-label')} caption={t('connectors.matches', { count: totalItems })}>
      <Tiles entries={connectors.map(newest)} busy={busy} onOpen={onOpen} />
    </Section>
  );
}

/** How high a tile is, with the gap below it. */
const TILE_HEIGHT = 56;

/**
 * busy is compared by slug, so an app that is being connected shows it in each group that lists
 * it.
 */
function Tiles({ entries, busy, onOpen }: TilesProps & { entries: readonly ConnectorEntry[] }) {
  return (
    <LongList entries={entries} rowHeight={TILE_HEIGHT} className={styles.tiles}>
      {(entry) => <Tile entry={entry} connecting={busy === entry.slug} onOpen={() => onOpen(entry)} />}
    </LongList>
  );
}

function Unavailable({ onRetry }: { onRetry?: () => void }) {
  return (
    <div role="alert" className={styles.unavailable}>
      <Empty title={t('connectors.error-title')}>{t('connectors.error-description')}</Empty>
      {onRetry && (
        <Button size="small" onClick={onRetry}>
          {t('common.try-again')}
        </Button>
      )}
    </div>
  );
}
