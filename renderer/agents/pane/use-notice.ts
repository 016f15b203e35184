import { useCallback, useMemo, useState } from 'react';
import { failureText } from '../../kit/data/failure-text.ts';
import { t } from '../../kit/translator.ts';

/** The line at the end of the feed that says why the last thing that the user asked for wasn't done. */
export interface Notice {
  text?: string;
  say: (text: string | undefined) => void;
  /** Never fails: the line says so instead. */
  run: (action: () => Promise<unknown>) => Promise<void>;
}

export function useNotice(): Notice {
  const [text, say] = useState<string>();
  const run = useCallback<Notice['run']>(async (action) => {
    say(undefined);
    try {
      await action();
    } catch (failure) {
      say(failureText(failure, t('agent.went-wrong')));
    }
  }, []);
  return useMemo(() => ({ text, say, run }), [text, run]);
}
