import { Button } from '../controls/button.tsx';
import { InlineError } from '../feedback/inline-error.tsx';
import { t } from '../translator.ts';
import styles from './load-more.module.css';
import type { PagedTranscript } from './use-paged-transcript.ts';

export function LoadMore({
  transcript,
  label = t('ui.show-more'),
}: {
  transcript: PagedTranscript;
  label?: string;
}) {
  const { hasMore, loading, error, loadMore } = transcript;
  if (!hasMore) return null;
  return (
    <div className={styles.more}>
      {error && <InlineError>{error}</InlineError>}
      <Button size="small" disabled={loading} onClick={loadMore}>
        {loading ? t('ui.loading-more') : label}
      </Button>
    </div>
  );
}
