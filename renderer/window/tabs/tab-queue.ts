import { useEffect, useState } from 'react';
import type { TabCommand } from '../../../main/shell/windows/window-tabs.ts';
import { useApi } from '../../kit/api.tsx';

/** Commands for the window's tabs. They wait for as long as the window doesn't show them. */
export interface TabQueue {
  waiting: TabCommand[];
  take?: (command: TabCommand) => void;
}

export function useTabQueue(): TabQueue {
  const { window: own } = useApi();
  const [queue] = useState<TabQueue>(() => ({ waiting: [] }));
  useEffect(
    () =>
      own.onTab((command) => {
        if (queue.take) queue.take(command);
        else queue.waiting.push(command);
      }),
    [own, queue],
  );
  return queue;
}
