import { useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { BackgroundLine } from '../background/background-line.tsx';
import { BackgroundList } from '../background/background-list.tsx';
import type { BackgroundRecord } from '../background/background-record.ts';
import type { OpenThread } from './use-thread.ts';

/** What the agent left running: a line for the feed, and the list that it opens above the composer. */
export function useBackground({ sessionId, conversation, place: { device } }: OpenThread) {
  const { agents } = useApi();
  const [open, setOpen] = useState(false);
  const { provider, background: tasks = [], backgroundEnds: ends = [] } = conversation;
  const isListed = tasks.length + ends.length > 0;
  if (open && !isListed) setOpen(false);

  const background: BackgroundRecord = {
    tasks,
    ended: ends.toSorted((one, other) => Date.parse(other.endedAt) - Date.parse(one.endedAt)),
    provider,
    offline: device && !device.online ? device.name : undefined,
    onStop: (taskId) => agents.stopBackground(sessionId, taskId),
  };
  return {
    line: (inline: boolean) =>
      isListed ? (
        <BackgroundLine background={background} inline={inline} open={open} onToggle={() => setOpen(!open)} />
      ) : undefined,
    list: open && <BackgroundList background={background} onClose={() => setOpen(false)} />,
  };
}
