import { useDeferredValue, useMemo, useState } from 'react';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { useElementWidth } from '../../kit/right-column/use-element-width.ts';
import { t } from '../../kit/translator.ts';
import { endedHere } from '../live/meeting-session.ts';
import type { SessionDetailProps } from './detail-props.ts';
import { DetailToolbar } from './detail-toolbar.tsx';
import styles from './session-detail.module.css';
import { SessionDetailBody } from './session-detail-body.tsx';
import { useSessionDetail } from './use-session-detail.ts';

/** One session, read by its id. It needs a new key for each session. */
export function SessionDetailPane(props: SessionDetailProps) {
  const { sessionId, meeting, tags, pinned, edge } = props;
  const read = useSessionDetail(sessionId);
  // A click goes before what there is to draw of one that was just read.
  const data = useDeferredValue(read.data);
  const [place, setPlace] = useState<HTMLElement | null>(null);
  const width = useElementWidth(place);
  const detail = useMemo(() => {
    if (!data) return undefined;
    const session = { ...endedHere(data.session, meeting), tags: [...tags], ...(pinned && { pinned }) };
    return { ...data, session };
  }, [data, meeting, tags, pinned]);
  // One that was deleted on another device must not go on playing from what is remembered of it.
  const isGone = read.message === t('errors.gone');
  if (detail && !isGone) return <SessionDetailBody {...props} detail={detail} width={width} />;
  return (
    <section ref={setPlace} className={styles.detail} aria-label={t('sessions.session')}>
      <DetailToolbar edge={edge} />
      <div className={styles.scroller}>
        <div className={styles.column}>
          {read.message !== undefined ? (
            <ErrorNotice message={read.message} onRetry={isGone ? undefined : read.reload} />
          ) : (
            <Skeleton kind="detail" label={t('sessions.loading-one')} />
          )}
        </div>
      </div>
    </section>
  );
}
