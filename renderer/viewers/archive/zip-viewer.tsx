import { useMemo } from 'react';
import { dotted } from '../../../main/base/values/text.ts';
import { Empty } from '../../kit/feedback/empty.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { formatBytes, formatDate } from '../../kit/formats/time.ts';
import { useRowsInPane } from '../../kit/lists/use-rows-in-pane.ts';
import { language, t } from '../../kit/translator.ts';
import { useViewerContent, type ViewerProps } from '../frame/viewer.ts';
import { ViewerContent } from '../frame/viewer-content.tsx';
import type { ZipListing } from './list-zip.ts';
import { loadListing } from './load-listing.ts';
import { placeOf } from './place-of.ts';
import type { ZipEntry } from './zip-format.ts';
import styles from './zip-viewer.module.css';

/** How high a row is, with its line. */
const ROW_HEIGHT = 32;

/** What an archive holds, without unpacking it. */
export function ZipViewer(copy: ViewerProps) {
  const content = useViewerContent('zip', copy, loadListing);
  return (
    <ViewerContent of={content} retries loading={<Skeleton kind="list" label={t('files.loading-archive')} />}>
      {(listing) =>
        listing.entries.length > 0 ? <Listing {...listing} /> : <Empty title={t('files.empty-archive')} />
      }
    </ViewerContent>
  );
}

function Listing({ entries, truncated }: ZipListing) {
  const keys = useMemo(() => entries.map((_, place) => String(place)), [entries]);
  const rows = useRowsInPane({ keys, estimate: ROW_HEIGHT });
  const unpacked = formatBytes(entries.reduce((sum, { size }) => sum + size, 0));
  const items = t('files.items', { count: entries.length, n: entries.length.toLocaleString(language) });
  return (
    <>
      <p className={styles.summary}>{dotted(items, t('files.uncompressed', { size: unpacked }))}</p>
      <table className={styles.entries} aria-rowcount={entries.length + 1}>
        <thead>
          <tr>
            <th scope="col">{t('files.column.name')}</th>
            <th scope="col">{t('files.column.size')}</th>
            <th scope="col">{t('files.column.modified')}</th>
          </tr>
        </thead>
        <tbody ref={rows.attach}>
          <Room height={rows.before} />
          {keys.slice(rows.start, rows.end).map((key) => (
            <EntryRow key={key} entries={entries} place={Number(key)} />
          ))}
          <Room height={rows.after} />
        </tbody>
      </table>
      {truncated && (
        <p className={styles.rest}>
          {t('files.first-entries', { count: entries.length.toLocaleString(language) })}
        </p>
      )}
    </>
  );
}

function EntryRow({ entries, place }: { entries: readonly ZipEntry[]; place: number }) {
  const entry = entries[place];
  if (!entry) return null;
  const { name, isDirectory, size, modified } = entry;
  const { last, depth } = placeOf(name);
  return (
    <tr aria-rowindex={place + 2} data-folder={isDirectory || undefined}>
      <td title={name} style={{ paddingInlineStart: 16 * depth }}>
        {last}
      </td>
      <td>{!isDirectory && formatBytes(size)}</td>
      <td>{formatDate(modified)}</td>
    </tr>
  );
}

/** The room of the rows that aren't drawn. */
function Room({ height }: { height: number }) {
  return height > 0 && <tr style={{ height }} />;
}
