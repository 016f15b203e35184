/** The sessions that agents keep on the user's computers, listed once for the whole window. */
import { createContext, type ReactNode, use, useEffect, useState } from 'react';
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';

type Devices = readonly { deviceId: string; online: boolean }[];

/**
 * One shared empty list, so its identity stays the same between renders and a disabled listing
 * doesn't redraw its readers.
 */
const NONE: readonly ComputerSession[] = [];

export const ComputerSessionsContext = createContext(NONE);

interface ComputerSessionsProviderProps {
  devices: Devices;
  enabled: boolean;
  thisComputer?: string;
  children: ReactNode;
}

export function ComputerSessionsProvider({
  devices,
  enabled,
  thisComputer,
  children,
}: ComputerSessionsProviderProps) {
  const sessions = useComputerSessions(devices, enabled, thisComputer);
  return <ComputerSessionsContext value={sessions}>{children}</ComputerSessionsContext>;
}

export function useListedComputerSessions(): readonly ComputerSession[] {
  return use(ComputerSessionsContext);
}

export function useComputerSessions(
  devices: Devices,
  enabled: boolean,
  thisComputer?: string,
): readonly ComputerSession[] {
  const { agents } = useApi();
  const asked = enabled ? computersToAsk(devices, thisComputer) : [];
  // A computer that fails counts as one without sessions; otherwise its rejection would fail
  // Promise.all and lose the lists of the others.
  const sessionsOn = (deviceId: string) => agents.listComputerSessions(deviceId).catch(() => NONE);
  const { data, refresh } = useAsync<readonly ComputerSession[]>(
    async () => (await Promise.all(asked.map(sessionsOn))).flat(),
    `computer-sessions:${asked.join(',')}`,
  );

  useEffect(() => {
    if (!enabled) return;
    window.addEventListener('focus', refresh);
    return () => window.removeEventListener('focus', refresh);
  }, [enabled, refresh]);

  // While `data` is undefined the last list stands in for it. State is set during rendering here,
  // which ends only because the comparison stops it once both are the same list.
  const [last, setLast] = useState(NONE);
  if (data && data !== last) setLast(data);
  return enabled ? (data ?? last) : NONE;
}

/** This computer answers by itself, also while the back end takes it for offline. */
function computersToAsk(devices: Devices, thisComputer: string | undefined): string[] {
  // With b online, a offline and a as this computer, [b, a] becomes [a, b]. The set drops a second
  // mention of this computer, and sorting keeps the request's key the same when the devices come
  // in another order.
  const online = devices.filter((device) => device.online).map(({ deviceId }) => deviceId);
  return [...new Set(thisComputer ? [...online, thisComputer] : online)].sort();
}
