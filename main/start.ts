/**
 * Where the application is put together. Every long-lived service is built once, by the function of its area, whose
 * file begins with the list of what it takes from the others. Read it from top to bottom and you know the application.
 */
import { schedule } from './base/schedule.ts';
import { openDrawingPage } from './files/drawings/drawing-page.ts';
import { createSvgDrawer } from './files/drawings/svg-drawer.ts';
import { wireAccount } from './wiring/account/wire-account.ts';
import { type WiredAccountData, wireAccountData } from './wiring/account/wire-account-data.ts';
import { type WiredChat, wireChat } from './wiring/account/wire-chat.ts';
import { wireLibrary } from './wiring/account/wire-library.ts';
import { wirePersonal } from './wiring/account/wire-personal.ts';
import { wireStores } from './wiring/account/wire-stores.ts';
import { type WiredAgentWork, wireAgentWork } from './wiring/agents/wire-agent-work.ts';
import { type WiredAgents, wireAgents } from './wiring/agents/wire-agents.ts';
import { wireCoreStatus } from './wiring/agents/wire-core-status.ts';
import type { Application } from './wiring/application.ts';
import { type WiredDictation, wireDictation } from './wiring/dictation/wire-dictation.ts';
import { type WiredFiles, wireFiles } from './wiring/files/wire-files.ts';
import { type WiredLive, wireLive } from './wiring/meetings/wire-live.ts';
import { wireMeetings } from './wiring/meetings/wire-meetings.ts';
import { type WiredAttention, wireAttention } from './wiring/shell/wire-attention.ts';
import { type WiredFeatures, wireFeatures } from './wiring/shell/wire-features.ts';
import { wireMenus } from './wiring/shell/wire-menus.ts';
import { type WiredSettings, wireSettings } from './wiring/shell/wire-settings.ts';
import { wireTray } from './wiring/shell/wire-tray.ts';
import { wireWindows } from './wiring/shell/wire-windows.ts';
import { type Launch, wireBasics } from './wiring/wire-basics.ts';
import { type WiredLife, wireLife } from './wiring/wire-life.ts';
import { wirePages } from './wiring/wire-pages.ts';
import { type WiredSignIn, wireSignIn } from './wiring/wire-sign-in.ts';

export function start(launch: Launch): void {
  // What is built further down. Services keep these functions, and call none while they are being built.
  const later = {
    live: () => live,
    features: () => features,
    attention: () => attention,
    agents: () => agents,
    accountData: () => accountData,
    chat: () => chatting,
    filing: () => filing,
    agentWork: () => agentWork,
    settings: () => settings,
    dictating: () => dictating,
    pushFeatures: (): void => features.push(),
    refreshMenus: (): void => menus.refreshMenus(),
    signedIn: () => signIn.signedIn(),
    beforeSignOut: () => signIn.beforeSignOut(),
    beforeSessionEnds: () => signIn.beforeSessionEnds(),
    isQuitting: () => life.isQuitting(),
    updater: () => life.updater(),
  };

  // The ground that every area stands on: the windows, the signed-in account, and its library
  const basics = { ...wireBasics(launch, () => windows.belowQuestion()), ...later };
  const windows = wireWindows(basics);
  const account = { ...basics, windows, ...wireAccount({ ...basics, windows }) };
  const stores = { ...account, ...wireStores(account) };
  const library = { ...stores, ...wireLibrary(stores) };
  const ground = { ...library, ...wirePersonal(library) };

  // Meetings, with the helper that dictation shares, and their words as they are spoken
  const meetings = wireMeetings(ground);
  const { meetingHost, meetingCapture } = meetings;
  const live: WiredLive = wireLive({ ...ground, meetings });

  // What the account may use, and what waits for the person
  const features: WiredFeatures = wireFeatures({ ...ground, meetings });
  const { experiments, tovraAccess } = features;
  const attention: WiredAttention = wireAttention({ ...ground, meetings, experiments });
  const { needsYou, notificationsRefused, notificationPermission } = attention;

  // The agents of this computer
  const agents: WiredAgents = wireAgents({
    ...ground,
    experiments,
    tovraAccess,
    meetingHost,
    answer: live.answer,
  });

  // People, connectors and settings of the account; the chat, whose socket brings the news of them all
  const drawSvg = createSvgDrawer({ openPage: openDrawingPage, schedule });
  const accountData: WiredAccountData = wireAccountData({ ...ground, experiments, needsYou, drawSvg });
  const chatting: WiredChat = wireChat({ ...ground, experiments, meetings, liveSync: accountData.liveSync });
  const { createChat, currentConversation } = chatting;

  // Files and outputs; messages to agents, and the threads that they start
  const filing: WiredFiles = wireFiles({ ...ground, createChat, drawSvg });
  const agentWork: WiredAgentWork = wireAgentWork({
    ...ground,
    agents,
    files: filing.files,
    currentConversation,
    notificationPermission,
  });

  // The settings of this computer, and dictation, whose keys share the keyboard with their shortcuts
  const settings: WiredSettings = wireSettings({ ...ground, meetings, notificationsRefused });
  const { shortcuts } = settings;
  const dictating: WiredDictation = wireDictation({ ...ground, experiments, meetings, shortcuts });
  const { dictation, dictationBar } = dictating;

  // The tray and the menus, and who else follows what runs on this computer
  const tray = wireTray({
    ...ground,
    ...meetings,
    ...agents,
    shortcuts,
    dictation,
    needsYou: needsYou.count,
    openConversation: attention.openThread,
  });
  const menus = wireMenus({ ...ground, tovraAccess, needsYou, tray });
  wireCoreStatus(agents.core, {
    ...ground,
    ringHolder: dictation.ringHolder,
    meetingCapture,
    syncLive: live.syncLive,
    dictationBar,
    quietBanners: attention.quietBanners,
    coreChanged: (status) => windows.send('coreChanged', status),
    schedule,
  });

  // What concerns them all. The sign-in is followed before the links that wait for it.
  const application: Application = {
    ...ground,
    ...{ meetings, live, features, attention, agents, accountData, chatting },
    ...{ filing, agentWork, settings, dictating, tray, menus },
  };
  wirePages(application);
  const signIn: WiredSignIn = wireSignIn(application);
  const life: WiredLife = wireLife(application, signIn.signedIn);
}
