import { Button } from '../../kit/controls/button.tsx';
import { Empty } from '../../kit/feedback/empty.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { t } from '../../kit/translator.ts';
import type { OpenThread } from '../pane/use-thread.ts';
import styles from './feed.module.css';
import { useFeed } from './feed-context.ts';

/** Why a thread that its agent has worked in shows no messages. */
export function HistoryState({ thread: { conversation, place, inputs, history } }: { thread: OpenThread }) {
  const { actions } = useFeed();
  const { status, retry } = history;
  const { messages, hasThread, pending, appLink } = conversation;
  const names = { agent: place.name, device: place.deviceName };
  if (messages.length > 0 || !hasThread || inputs.threadFailure) return null;

  if (pending || !status) return <Skeleton kind="turns" label={t('agent.loading')} />;
  if (status === 'offline')
    return <Empty title={t('agent.history-offline', names)}>{t('agent.history-offline-body')}</Empty>;
  if (status === 'unavailable' || status === 'unknown')
    return <ErrorNotice message={t('agent.history-unavailable', names)} onRetry={retry} />;
  if (status !== 'no_history') return null;
  return (
    <div className={styles.notShared}>
      <Empty title={t('agent.history-not-shared', names)}>{t('agent.history-not-shared-body', names)}</Empty>
      {appLink && (
        <Button size="small" onClick={actions.openInApp}>
          {t('agent.open-in', names)}
        </Button>
      )}
    </div>
  );
}
