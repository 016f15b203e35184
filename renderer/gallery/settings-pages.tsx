/*
 * Shows the general settings page on a fixed state, with a bridge that refuses every change of a
 * shortcut in one of two ways. Below the page, an output tells whether the shortcuts are paused,
 * as the page last asked or as a refused key left them.
 */
import { useState } from 'react';
import type { GeneralState } from '../../main/shell/settings/general-state.ts';
import { ApiProvider } from '../kit/api.tsx';
import { GeneralPage } from '../settings/general/general-page.tsx';
import { SettingsColumn } from '../settings/rows/settings-column.tsx';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';

/**
 * Returned for each read, so the download stays at 42 percent. One shortcut works and the other is
 * unavailable, which shows both forms at once.
 */
const STATE: GeneralState = {
  appearance: 'system',
  language: 'system',
  openAtLogin: true,
  shortcuts: {
    open: { accelerator: 'Control+Alt+V', status: 'on' },
    meeting: { accelerator: 'Control+Alt+M', status: 'unavailable' },
  },
  version: '1.0.0',
  update: { status: 'downloading', version: '1.1.0', percent: 42 },
  notificationsRefused: true,
};

/** Another application has every key with a K in it; no other change arrives. */
function General() {
  const [paused, pause] = useState(false);
  // Created once per mount. The handlers can keep using pause from that first render, since React
  // never changes a state setter.
  const [api] = useState(() =>
    bridgeWith({
      'general.get': () => STATE,
      'general.pauseShortcuts': (on) => pause(on === true),
      'general.setShortcut': (_, accelerator) => {
        // Control+Alt+J throws here, before the pause is lifted. Control+Alt+K passes, ends the
        // pause and comes back as taken, with the state unchanged.
        if (!String(accelerator).endsWith('K')) throw new Error('Offline');
        pause(false);
        return { state: STATE, problem: { kind: 'taken' } };
      },
    }),
  );
  return (
    <ApiProvider api={api}>
      <SettingsColumn>
        <GeneralPage />
        <output>{paused ? 'Shortcuts wait' : 'Shortcuts work'}</output>
      </SettingsColumn>
    </ApiProvider>
  );
}

export const specimens: Specimens = { General };
