import { useEffect, useState } from 'react';
import type { ChatDetail } from '../../../main/library/records/session-detail.ts';
import { useApi } from '../../kit/api.tsx';
import { ofSession } from '../../kit/data/library-changes.ts';
import { useAsync } from '../../kit/data/use-cached.ts';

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

  const detail: ChatDetail | undefined = read.data && ('attachments' in read.data ? undefined : read.data);
  return {
    detail,
    /** The read that is shown began after the last turn was saved. */
    isFresh: read.status === 'ready' && !read.stale && readFor === version,
    /** Only while there is nothing to show. */
    failure: read.status === 'error' ? read.message : undefined,
    reload,
  };
}
