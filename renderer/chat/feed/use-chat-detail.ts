import { useEffect, useState } from 'react';
import type { ChatDetail } from '../../../main/library/records/session-detail.ts';
import { useApi } from '../../kit/api.tsx';
import { ofSession } from '../../kit/data/library-changes.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { t } from '../../kit/translator.ts';

/** What the library holds of a chat. It is read again whenever `version` says that a turn was saved. */
export function useChatDetail(chatId: string, version: number) {
  const { library } = useApi();
  const read = useAsync(
    () => library.getSession(chatId),
    `session:${chatId}`,
    ['events', 'sessions'],
    ofSession(chatId),
  );
  const { outdate, reload } = read;
  const [readFor, setReadFor] = useState(version);

  useEffect(() => {
    if (readFor === version) return;
    outdate();
    setReadFor(version);
  }, [readFor, version, outdate]);

  const isGone = read.message === t('errors.gone');
  const isHeld = read.data && !isGone;
  const detail: ChatDetail | undefined = isHeld && !('attachments' in read.data) ? read.data : undefined;
  return {
    detail,
    /** The read that is shown began after the last turn was saved. */
    isFresh: read.status === 'ready' && !read.stale && readFor === version,
    /** Only while there is nothing to show. */
    failure: isHeld ? undefined : read.message,
    reload: isGone ? undefined : reload,
  };
}
