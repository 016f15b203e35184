/** The agents of this computer: their daemon, its tie to the account, the folders they share, their conversations. */
import { app, shell } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { addAcpAgent, applyAcpChange, readAcpAgents, removeAcpAgent } from '../../agents/acp/acp-registry.ts';
import type { AgentsStatusService } from '../../agents/computer/agents-status-service.ts';
import type { AutoConnect } from '../../agents/computer/auto-connect.ts';
import { createComputerSessions } from '../../agents/computer/computer-sessions.ts';
import { createConversationsRead, type WorkingChat } from '../../agents/daemon/conversations-read.ts';
import type { DesktopCore } from '../../agents/daemon/desktop-core.ts';
import { agentPlaces, recentFolder, usualFolders } from '../../agents/folders/folder-offers.ts';
import { createPageFolders } from '../../agents/folders/page-folders.ts';
import type { FolderOffer } from '../../agents/folders/shared-folder.ts';
import { createSharedFolders, type SharedFolders } from '../../agents/folders/shared-folders.ts';
import { type Pairing, readPairing } from '../../agents/state-folder/credentials.ts';
import { writePaused } from '../../agents/state-folder/paused-providers.ts';
import { daemonStateDir } from '../../agents/state-folder/state-folder.ts';
import { createConversationRevisions } from '../../agents/threads/conversation-revisions.ts';
import { openInApp } from '../../agents/threads/open-in-app.ts';
import { recordOf, textsOf } from '../../base/values/stored-values.ts';
import type { AgentsService } from '../../bridge/handlers/agents.ts';
import type { AcpProvider, ConversationAgent } from '../../conversation/threads/agent-providers.ts';
import type { Library } from '../../library/library.ts';
import { conversationSteps } from '../../shell/onboarding/conversation-steps.ts';
import type { LearnStep } from '../../shell/onboarding/learn-state.ts';
import { createPathDialog } from '../path-dialog.ts';
import type { MainWindows } from '../shell/wire-windows.ts';
import { type ComputerSurroundings, wireComputer } from './wire-computer.ts';
import { type DaemonSurroundings, wireDaemon } from './wire-daemon.ts';

export interface AgentsSurroundings
  extends Omit<DaemonSurroundings, 'stateDir' | 'folders' | 'agentsStatus'>,
    Omit<ComputerSurroundings, 'stateDir' | 'core' | 'agentsChanged' | 'refreshConversations'> {
  platform: NodeJS.Platform;
  windows: Pick<MainWindows, 'send' | 'manager'>;
  library: Pick<Library, 'add' | 'listAgentConversations' | 'getAgentConversation' | 'setAgentOptions'>;
  learn: { tick: (step: LearnStep, begun: number) => Promise<unknown> };
  tovraAccess: { setPaused: (paused: boolean) => Promise<void> };
}

export interface WiredAgents {
  core: DesktopCore;
  agentsStatus: AgentsStatusService;
  autoConnect: AutoConnect;
  acpCatalog: { flagsChanged: () => Promise<void> };
  /** For when the platform is ready. */
  startDaemon: () => void;
  refreshConversations: () => void;
  /** Tovra's running chats. */
  tovraWorking: () => WorkingChat[];
  /** This computer's id among the account's. */
  thisComputer: () => string | undefined;
  stateDir: string;
  readPairing: () => Promise<Pairing | undefined>;
  /** For before a sign-out: the daemon finishes what it is at, and then leaves the account. */
  beginDraining: () => Promise<void>;
  folders: SharedFolders;
  recentFolder: (provider: ConversationAgent) => Promise<FolderOffer | undefined>;
  /** None when the person chose no folder. */
  chooseFolder: () => Promise<string | undefined>;
  /** Its share of the agents' requests: messages, threads and outputs are answered by their own areas. */
  pages: { core: DesktopCore; agents: Pick<AgentsService, OwnRequest> };
}

type OwnRequest =
  | keyof ReturnType<typeof wireComputer>['pages']
  | keyof ReturnType<typeof createPageFolders>
  | ('listConversations' | 'getConversation' | 'getConversationNews' | 'setOptions' | 'openInApp' | 'warm')
  | ('listComputerSessions' | 'openComputerSession')
  | ('signIn' | 'cancelSignIn' | 'lookAgain' | 'setPaused' | 'listAcp' | 'addAcp' | 'removeAcp');

export function wireAgents(surroundings: AgentsSurroundings): WiredAgents {
  const { platform, api, wording, generation, signedIn, windows, library, learn, refreshMenus } =
    surroundings;
  const { env } = process;
  const home = app.getPath('home');
  const stateDir = daemonStateDir(env, home);
  const thisComputer = (): string | undefined => agentsStatus.get().thisMacId;

  const folders = createSharedFolders({ stateDir, home, platform, wording });
  const { core, acpCatalog, startDaemon } = wireDaemon({
    ...surroundings,
    stateDir,
    folders,
    agentsStatus: (): AgentsStatusService => agentsStatus,
  });
  const { refreshConversations, tovraWorking } = createConversationsRead({
    signedIn,
    generation,
    list: () => library.listAgentConversations(),
    core,
    onRead(rows, begun) {
      for (const step of conversationSteps(rows, thisComputer()))
        learn.tick(step, begun).catch(() => undefined);
    },
    onTovraChange() {
      refreshMenus();
      windows.send('libraryChanged', { kind: 'sessions' });
    },
  });
  const { agentsStatus, ...computer } = wireComputer({
    ...surroundings,
    stateDir,
    core,
    agentsChanged: (view) => windows.send('agentsChanged', view),
    refreshConversations,
  });
  const computerSessions = createComputerSessions({
    generation,
    api,
    library,
    core,
    thisComputer,
  });
  const places = { ...agentPlaces(home, env), acpFolders };

  async function acpFolders(provider: AcpProvider): Promise<string[]> {
    const answer = await core.ask({ op: 'recent.folders', provider });
    return answer.ok ? textsOf(recordOf(answer.result).folders) : [];
  }

  const choosePaths = createPathDialog(() => windows.manager.focused()?.native);

  async function chooseFolder(): Promise<string | undefined> {
    const [folder] = await choosePaths(t('dialogs.folder'), {
      message: t('dialogs.folder-message'),
      buttonLabel: t('dialogs.share-folder'),
      properties: ['openDirectory', 'createDirectory'],
    });
    return folder;
  }

  const newsOf = createConversationRevisions();

  return {
    core,
    agentsStatus,
    autoConnect: computer.autoConnect,
    acpCatalog: {
      flagsChanged: () =>
        acpCatalog.flagsChanged().catch((failure) => {
          console.error('[agents] the built-in agents could not be updated:', describeError(failure));
        }),
    },
    startDaemon,
    refreshConversations,
    tovraWorking,
    thisComputer,
    stateDir,
    readPairing: () => readPairing(stateDir),
    beginDraining: computer.beginDraining,
    folders,
    recentFolder: (provider) => recentFolder(provider, places),
    chooseFolder,
    pages: {
      core,
      agents: {
        ...computer.pages,
        ...createPageFolders({ folders, usualFolders: () => usualFolders(places), chooseFolder }),
        listConversations: () => library.listAgentConversations(),
        getConversation: async (sessionId) => (await library.getAgentConversation(sessionId)) ?? null,
        getConversationNews: async (sessionId, held) =>
          newsOf(await library.getAgentConversation(sessionId), held),
        setOptions: (sessionId, change) => library.setAgentOptions(sessionId, change),
        openInApp: (sessionId) =>
          openInApp(sessionId, {
            conversationOf: library.getAgentConversation,
            openExternal: (link) => shell.openExternal(link),
            wording,
          }),
        warm: async (sessionId) => void (await api.warmAgentConversation(sessionId)),
        listComputerSessions: computerSessions.list,
        openComputerSession: computerSessions.open,
        signIn: core.signIn,
        cancelSignIn: core.cancelSignIn,
        lookAgain: core.lookAgain,
        async setPaused(provider, paused) {
          if (provider === 'tovra') return surroundings.tovraAccess.setPaused(paused);
          await writePaused(stateDir, provider, paused);
          await agentsStatus.sync().catch(() => undefined);
        },
        listAcp: () => readAcpAgents(stateDir),
        addAcp: async (agent) => applyAcpChange(await addAcpAgent(stateDir, agent, { platform, env }), core),
        removeAcp: async (name) => applyAcpChange(await removeAcpAgent(stateDir, name), core),
      },
    },
  };
}
