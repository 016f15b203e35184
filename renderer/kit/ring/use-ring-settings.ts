import { useEffect, useState } from 'react';
import type { RingSettings } from '../../../main/dictation/ring-settings.ts';
import { useApi } from '../api.tsx';
import { followState } from '../status/core-state.ts';

/** How the smart ring stands. Absent until that is known, and where no ring can be used. */
export function useRingSettings(enabled: boolean): { settings?: RingSettings } {
  const { dictation } = useApi();
  const [settings, setSettings] = useState<RingSettings>();
  useEffect(() => {
    if (!enabled) return;
    const get = async () => (await dictation.getSettings()).ring;
    return followState({ get, onChange: dictation.onRingChange }, setSettings, { changesWin: true });
  }, [dictation, enabled]);
  return enabled ? { settings } : {};
}
