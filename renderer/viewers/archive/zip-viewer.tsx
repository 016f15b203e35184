import { Empty } from '../../kit/feedback/empty.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { formatBytes, formatDate } from '../../kit/formats/time.ts';
import { language, t } from '../../kit/translator.ts';
import { useViewerContent, type ViewerProps } from '../frame/viewer.ts';
import { ViewerContent } from '../frame/viewer-content.tsx';
import type { ZipListing } from './list-zip.ts';
import { loadListing } from './load-listing.ts';
import { placeOf } from './place-of.ts';
import styles from './zip-viewer.module.css';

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
  const unpacked = formatBytes(entries.reduce((sum, { size }) => sum + size, 0));
  const items = t('files.items', { count: entries.length, n: entries.length.toLocaleString(language) });
  return (
    <>
      <p className={styles.summary}>{`${items} · ${unpacked} uncompressed`}</p>
      <table className={styles.entries}>
        <thead>
          <tr>
            <th scope="col">{t('files.column.name')}</th>
            <th scope="col">{t('files.column.size')}</th>
            <th scope="col">{t('files.column.modified')}</th>
          </tr>
        </thead>
        <tbody>
          {entries.map(({ name, isDirectory, size, modified }, place) => {
            const { last, depth } = placeOf(name);
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: an archive may hold the same name twice
              <tr key={place} data-folder={isDirectory || undefined}>
                <td title={name} style={{ paddingInlineStart: 16 * depth }}>
                  {last}
                </td>
                <td>{!isDirectory && formatBytes(size)}</td>
                <td>{formatDate(modified)}</td>
              </tr>
            );
          })}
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
