import { useEffect, useState } from 'react';
import { schedule } from '../../../main/base/schedule.ts';

const HANDOFF_GIVE_UP_MS = 4_000;

/** From the click on the meeting tool until the meeting's own pill is there, the bar takes that pill's shape. */
export function useHandoff(meetingLive: boolean) {
  const [running, setRunning] = useState(false);
  if (running && meetingLive) setRunning(false);

  useEffect(() => {
    if (running) return schedule(() => setRunning(false), HANDOFF_GIVE_UP_MS).cancel;
  }, [running]);

  return { running, begin: () => setRunning(true) };
}
