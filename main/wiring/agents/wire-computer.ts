/** This computer as one of the account's: how it stands there, how it is connected, and how it is removed. */
import { hostname } from 'node:os';
import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { logFailure } from '../../agents/agents-error.ts';
import type { AgentsStatus, AgentsView } from '../../agents/computer/agents-status.ts';
import { connectedToAccount, createAgentsStatus } from '../../agents/computer/agents-status-service.ts';
import { createAutoConnect } from '../../agents/computer/auto-connect.ts';
import { createLoginBinding } from '../../agents/computer/login-binding.ts';
import { createMacPairing } from '../../agents/computer/mac-pairing.ts';
import { connectionView, createReconnectWatch } from '../../agents/computer/reconnect-watch.ts';
import type { DesktopCore } from '../../agents/daemon/desktop-core.ts';
import { readDeviceToken, readPairing } from '../../agents/state-folder/credentials.ts';
import { beginDraining, endDraining } from '../../agents/state-folder/draining.ts';
import { readPaused } from '../../agents/state-folder/paused-providers.ts';
import { schedule } from '../../base/schedule.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';

export interface ComputerSurroundings {
  api: QuarroApi;
  apiUrl: string;
  stateDir: string;
  wording: DeviceWording;
  generation: () => number;
  signedIn: () => boolean;
  core: Pick<DesktopCore, 'pair' | 'unpair' | 'refresh'>;
  agentsChanged: (view: AgentsView) => void;
  refreshMenus: () => void;
  refreshConversations: () => void;
}

const run = withoutWaiting('[agents] a service could not follow the computers:');

export function wireComputer(surroundings: ComputerSurroundings) {
  const { api, apiUrl, stateDir, wording, generation, signedIn, core } = surroundings;
  const readOwnPairing = () => readPairing(stateDir);
  const stopDraining = () => endDraining(stateDir).catch(() => undefined);
  const pushView = () => surroundings.agentsChanged(agentsView());
  let knownComputer: string | undefined;

  const bindLogin = createLoginBinding({
    api,
    signedIn,
    generation,
    deviceToken: () => readDeviceToken(stateDir),
  });
  const agentsStatus = createAgentsStatus({
    api,
    pairing: readOwnPairing,
    paused: () => readPaused(stateDir),
    generation,
    onChange: followStatus,
    macName: () => hostname().replace(/\.local$/, ''),
    wording,
  });
  const pairing = createMacPairing({ api, apiUrl, core, pairing: readOwnPairing, agentsStatus, wording });
  const autoConnect = createAutoConnect({
    signedIn,
    generation,
    async connectedHere() {
      const connected = connectedToAccount(await agentsStatus.refresh());
      if (connected) await stopDraining();
      return connected;
    },
    async connect(automatic) {
      await pairing.connect(automatic);
      // A sign-out that came meanwhile found no pairing to end, and this one would outlive it.
      if (signedIn()) await stopDraining();
      else await startDraining().catch((failure) => logFailure('tell the daemon to finish up', failure));
    },
    onChange: pushView,
    wording,
  });
  const reconnect = createReconnectWatch({ schedule, onChange: pushView });

  async function startDraining(): Promise<void> {
    const deviceId = (await readOwnPairing())?.deviceId;
    if (deviceId) await beginDraining(stateDir, deviceId);
  }

  function agentsView(): AgentsView {
    const status = agentsStatus.get();
    const failedText = wording.onThis(t('sidebar.status.connect-failed'));
    return { ...status, ...connectionView(status.state, reconnect.state(), autoConnect.state(), failedText) };
  }

  function followStatus(status: AgentsStatus): void {
    reconnect.observe(status);
    run(pushView);
    run(surroundings.refreshMenus);
    run(core.refresh);
    run(autoConnect.reconcile);
    if (status.thisMacId !== knownComputer) {
      knownComputer = status.thisMacId;
      run(surroundings.refreshConversations);
    }
    void bindLogin(status);
  }

  return {
    agentsStatus,
    autoConnect,
    beginDraining: startDraining,
    pages: {
      getStatus: agentsView,
      refresh: () => agentsStatus.refresh().then(agentsView),
      connectThisMac(): Promise<void> {
        reconnect.retry();
        return autoConnect.connectNow();
      },
      removeThisMac: pairing.removeThisMac,
      removeMac: pairing.removeMac,
      async renameMac(deviceId: string, name: string): Promise<void> {
        await api.renameDesktopDevice(deviceId, name);
        await agentsStatus.sync().catch(() => undefined);
      },
    },
  };
}
