/** The agent daemon's supervisor, with what must be in its state folder before it starts. */
import { app, powerMonitor, powerSaveBlocker, utilityProcess } from 'electron';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import { ANTIGRAVITY } from '../../account/feature-flags.ts';
import { createAcpCatalogSync } from '../../agents/acp/acp-catalog-sync.ts';
import type { AgentsStatusService } from '../../agents/computer/agents-status-service.ts';
import { type AgentPower, createAgentPower } from '../../agents/daemon/agent-power.ts';
import { coreEntry, createUtilityLauncher } from '../../agents/daemon/daemon-launcher.ts';
import { HOST_OPS, type LaunchDaemon } from '../../agents/daemon/daemon-protocol.ts';
import { createDesktopCore, type DesktopCoreDeps } from '../../agents/daemon/desktop-core.ts';
import type { SharedFolders } from '../../agents/folders/shared-folders.ts';
import { isPairedWith, readPairing } from '../../agents/state-folder/credentials.ts';
import { schedule } from '../../base/schedule.ts';
import type { Experiments } from '../../shell/features/experiments.ts';

export interface DaemonSurroundings {
  apiUrl: string;
  stateDir: string;
  wording: DeviceWording;
  isQuitting: () => boolean;
  folders: Pick<SharedFolders, 'ensureNorivaFolder'>;
  agentsStatus: () => Pick<AgentsStatusService, 'get' | 'confirmSignIn'>;
  experiments: Pick<Experiments, 'flags'>;
  meetingHost: DesktopCoreDeps['meeting'];
  /** The daemon asks for a meeting that is held here. */
  answer: DesktopCoreDeps['answer'];
}

const log = (line: string) => console.info(line);

export function wireDaemon(surroundings: DaemonSurroundings) {
  const { apiUrl, stateDir, wording, folders, agentsStatus, experiments, meetingHost, answer } = surroundings;
  let agentPower: AgentPower | undefined;

  const core = createDesktopCore({
    launch: launcher(),
    answer,
    paired: async () => isPairedWith(await readPairing(stateDir), apiUrl),
    async prepare(): Promise<void> {
      await folders.ensureNorivaFolder();
      await acpCatalog.prepare();
    },
    isQuitting: surroundings.isQuitting,
    onSeen: (provider, seen) => agentsStatus().confirmSignIn(provider, seen),
    external() {
      const { state, providers } = agentsStatus().get();
      return { online: state === 'checking' ? undefined : state === 'ready', providers };
    },
    meeting: meetingHost,
    wording,
    log,
    schedule,
  });
  const acpCatalog = createAcpCatalogSync({
    stateDir,
    enabled: () => experiments.flags()[ANTIGRAVITY] === true,
    core,
    log,
  });
  core.onStatusChange(({ turnsRunning }) => {
    agentPower?.turnsRunning(turnsRunning);
    acpCatalog.turnsRunning(turnsRunning);
  });

  return {
    core,
    acpCatalog,
    startDaemon(): void {
      agentPower = createAgentPower({
        blocker: powerSaveBlocker,
        monitor: powerMonitor,
        setAsleep: core.setAsleep,
      });
      agentPower.turnsRunning(core.getStatus().turnsRunning);
      core.start().catch((failure) => console.error('[core] could not start noriva-desktop:', failure));
    },
  };
}

function launcher(): LaunchDaemon | undefined {
  const { resourcesPath, env } = process;
  const entry = coreEntry({ isPackaged: app.isPackaged, appPath: app.getAppPath(), resourcesPath });
  if (entry === undefined) return undefined;
  return createUtilityLauncher(entry, {
    fork: (...start) => utilityProcess.fork(...start),
    env: { ...env, NORIVA_DESKTOP_HOST_OPS: HOST_OPS },
    log,
    schedule,
  });
}
