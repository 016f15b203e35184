/** What's new, from the account's menu: the newest announcement, else the newest release. */
import { useEffect } from 'react';
import type { Announcement } from '../../../main/shell/news/whats-new.ts';
import { useApi } from '../../kit/api.tsx';
import { Empty } from '../../kit/feedback/empty.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { useReleases } from './use-releases.ts';
import { ClosePill, WhatsNewPanel } from './whats-new-panel.tsx';

export function WhatsNewSheet({ onClose }: { onClose: () => void }) {
  const [newest] = useExperiments().announcements;
  return newest ? (
    <AnnouncementSheet announcement={newest} onClose={onClose} />
  ) : (
    <ReleaseSheet onClose={onClose} />
  );
}

interface AnnouncementSheetProps {
  announcement: Announcement;
  onClose: () => void;
}

export function AnnouncementSheet({ announcement, onClose }: AnnouncementSheetProps) {
  const { whatsNew } = useApi();
  const { key } = announcement;
  useEffect(() => {
    whatsNew.markSeen(key).catch(() => {});
  }, [whatsNew, key]);
  return <WhatsNewPanel item={announcement} onClose={onClose} />;
}

function ReleaseSheet({ onClose }: { onClose: () => void }) {
  const read = useReleases();
  const newest = read.data?.releases[0];
  if (newest) return <WhatsNewPanel item={newest} onClose={onClose} />;
  return (
    <WhatsNewPanel onClose={onClose}>
      {read.status === 'loading' && <Skeleton kind="text" />}
      {read.status === 'error' && <ErrorNotice message={t('ui.whats-new-failed')} onRetry={read.reload} />}
      {read.status === 'ready' && <Empty title={onThis(t('ui.whats-new-none'))} />}
      <ClosePill onClose={onClose} />
    </WhatsNewPanel>
  );
}
