/*
 * Shows what stands in for content that is loading, absent or failed, each with fixed words and no
 * state.
 */
import { Empty } from '../kit/feedback/empty.tsx';
import { ErrorNotice } from '../kit/feedback/error-notice.tsx';
import { Loading, SettingsSkeleton, Skeleton } from '../kit/feedback/skeleton.tsx';
import { ListTitle } from '../kit/lists/list-title.tsx';
import { t } from '../kit/translator.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

/**
 * Several entries come in pairs that differ by one optional prop: Empty with and without children,
 * ErrorNotice with and without onRetry. The heading is given 12 and 0, since zero is a count that
 * a plain truthiness check would take for none.
 */
export const specimens: Specimens = {
  'A list on its way': () => <Skeleton kind="list" />,
  'A detail on its way': () => <Skeleton kind="detail" />,
  'A conversation on its way': () => <Skeleton kind="turns" />,
  'Text on its way': () => <Loading />,
  'Settings on their way': () => <SettingsSkeleton />,
  'Nothing here': () => <Empty title={words.title}>{words.sentence}</Empty>,
  'Nothing here, and nothing to say about it': () => <Empty title={words.title} />,
  'Something failed': () => <ErrorNotice message={t('ui.went-wrong')} onRetry={() => {}} />,
  'Something failed for good': () => <ErrorNotice message={words.sentence} />,
  "A list's heading": () => (
    <>
      <ListTitle title={words.title} count={12} />
      <ListTitle title={words.title} count={0} />
    </>
  ),
};
