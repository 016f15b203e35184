import { useCallback, useEffect } from 'react';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { lateFailures, useTellLate } from '../../kit/data/late-failures.ts';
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

/** Those that are on screen. */
let boards = 0;

/** The one line that the list says of what was done last. */
export function useListNotice(): NoticeBoard {
  const { library } = useApi();
  const [notice, show] = usePageNotice<ListNotice>(({ isError }) => !isError);
  const tellLate = useTellLate();

  const say = useCallback(
    (next?: ListNotice) => {
      show(next);
      if (next?.isError) tellLate(next.text);
    },
    [show, tellLate],
  );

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
  useEffect(() => {
    boards += 1;
    const stop = followRefusals(library, (text) => say({ text, isError: true }));
    return () => {
      boards -= 1;
      stop();
    };
  }, [library, say]);

  return { notice, say, run };
}

function followRefusals(library: BridgeObject['library'], say: (text: string) => void): () => void {
  return followChanges(library, ({ kind, notice }) => {
    if (kind === 'todos' && notice) say(notice);
  });
}

/** For the window: a change that waited for the line is refused when its author may have long turned elsewhere. */
export function tellRefusedTodos(library: BridgeObject['library']): () => void {
  return followRefusals(library, (text) => {
    if (boards === 0) lateFailures.tell(text);
  });
}
