import type { ReactNode } from 'react';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Loading } from '../../kit/feedback/skeleton.tsx';
import { t } from '../../kit/translator.ts';
import type { ViewerContentState } from './viewer.ts';
import styles from './viewer-content.module.css';

interface ViewerContentProps<Content> {
  of: ViewerContentState<Content>;
  /** The shape of what comes. */
  loading?: ReactNode;
  /** A file that couldn't be read may be readable a moment later. */
  retries?: boolean;
  children: (content: Content) => ReactNode;
}

/** What a viewer has to show: the file, with a word where it may have changed since, or why there is nothing. */
export function ViewerContent<Content>(props: ViewerContentProps<Content>) {
  const { of, loading = <Loading />, retries = false, children } = props;
  const { loaded, failed, onRetry } = of;
  if (loaded.status === 'error')
    return <ErrorNotice message={loaded.message} onRetry={retries ? loaded.reload : undefined} />;
  if (loaded.status === 'loading')
    return failed ? <ErrorNotice message={failed} onRetry={onRetry} /> : loading;
  return (
    <>
      {failed && (
        <p role="status" className={styles.earlier}>
          {t('files.refresh-failed')}
        </p>
      )}
      {children(loaded.data)}
    </>
  );
}
