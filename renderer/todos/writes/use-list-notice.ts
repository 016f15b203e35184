import { useCallback, useEffect } from 'react';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { followChanges } from '../../kit/data/library-changes.ts';
import { usePageNotice } from '../../kit/page/page-notice.ts';
import { t } from '../../kit/translator.ts';

export interface ListNotice {
  text: string;
  /** It stays until it is taken away. */
  isError?: true;
}

export interface NoticeBoard {
  notice: ListNotice | undefined;
  say: (notice?: ListNotice) => void;
  /** Sends something, and says why it failed. Answers whether it went well. */
  run: (request: () => Promise<unknown>) => Promise<boolean>;
}

/** The one line that the list says of what was done last. */
export function useListNotice(): NoticeBoard {
  const { library } = useApi();
  const [notice, say] = usePageNotice<ListNotice>(({ isError }) => !isError);

  const run = useCallback(
    async (request: () => Promise<unknown>) => {
      say();
      try {
        await request();
        return true;
      } catch (error) {
        say({ text: failureText(error, t('todos.went-wrong')), isError: true });
        return false;
      }
    },
    [say],
  );

  // A change that was shown already may still be refused by the back end.
  useEffect(
    () =>
      followChanges(library, ({ kind, notice: refusal }) => {
        if (kind === 'todos' && refusal) say({ text: refusal, isError: true });
      }),
    [library, say],
  );

  return { notice, say, run };
}
