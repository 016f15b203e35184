import { Empty } from '../../kit/feedback/empty.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { t } from '../../kit/translator.ts';
import type { SessionList } from './use-session-list.ts';

/** Stands where the rows would be, while there are none to show. */
export function ListStatus({ list }: { list: SessionList }) {
  const { read, all, shown, hidesNoSpeech } = list;
  if (read.status === 'loading') return <Skeleton kind="list" label={t('sessions.loading')} />;
  if (read.status === 'error') return <ErrorNotice message={read.message} onRetry={read.reload} />;
  if (shown.length > 0) return null;
  // Beside the list stands what comes here.
  if (all.length === 0) return null;
  const count = hidesNoSpeech ? all.filter(({ noSpeech }) => noSpeech).length : 0;
  return <Empty title={t('sessions.all-hidden.title')}>{t('sessions.all-hidden.body', { count })}</Empty>;
}
