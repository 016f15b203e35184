/** What the account holds beside its library, and the pushed notices that keep both current. */
import { tmpdir } from 'node:os';
import { nativeImage, screen, shell } from 'electron';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { Environment } from '../../account/build-settings.ts';
import { CONTEXT_LAYER } from '../../account/feature-flags.ts';
import type { LocalData } from '../../account/stores/local-data.ts';
import { network } from '../../base/network.ts';
import { schedule } from '../../base/schedule.ts';
import { type Step, withoutWaiting } from '../../base/without-waiting.ts';
import type { DrawSvg } from '../../files/drawings/svg-drawer.ts';
import {
  type ConnectorAuthorization,
  createConnectorAuthorization,
} from '../../library/connectors/authorization.ts';
import { openConnectorBrowser } from '../../library/connectors/authorization-browser.ts';
import {
  type Connectors,
  type ConnectorsDeps,
  createConnectors,
} from '../../library/connectors/connectors-service.ts';
import type { Library } from '../../library/library.ts';
import type { LibraryChange } from '../../library/library-change.ts';
import { createLiveSync, type LiveSync } from '../../library/live-sync/live-sync.ts';
import { type Contacts, createContacts } from '../../library/people/contacts.ts';
import { createPeople, type People } from '../../library/people/people.ts';
import { createVoice, type Voice } from '../../library/people/voice.ts';
import { type Account, createAccount } from '../../library/settings/account/account.ts';
import { createTodoSettings, type TodoSettings } from '../../library/settings/todo-settings-service.ts';
import { APP_ICON_SIZE, type AppIcons, createAppIcons } from '../../meetings/app-icons.ts';
import type { Experiments } from '../../shell/features/experiments.ts';
import type { WiredAgentWork } from '../agents/wire-agent-work.ts';
import type { WiredAgents } from '../agents/wire-agents.ts';
import type { WiredLive } from '../meetings/wire-live.ts';
import type { MainWindows } from '../shell/wire-windows.ts';
import type { WiredChat } from './wire-chat.ts';

export interface AccountDataSurroundings {
  platform: NodeJS.Platform;
  target: Environment;
  inUserData: (...path: string[]) => string;
  api: QuarroApi;
  generation: () => number;
  localData: Pick<LocalData, 'open'>;
  cache: ConnectorsDeps['cache'];
  library: Library;
  windows: Pick<MainWindows, 'send' | 'windowOf'>;
  experiments: Pick<Experiments, 'flags'>;
  needsYou: { refreshSettings: Step };
  drawSvg: DrawSvg;
  agents: () => Pick<WiredAgents, 'agentsStatus'>;
  /**
   * `start` builds the chat and the agent work after this, so both come as functions. Calling
   * either while wiring would throw, because its constant is not yet initialised.
   */
  chat: () => Pick<WiredChat, 'currentConversation'>;
  agentWork: () => Pick<WiredAgentWork, 'agentSends' | 'threadStarter'>;
  live: () => Pick<WiredLive, 'noteLanguage'>;
}

/**
 * What is handed on both one by one and together as `pages`. The app icons and the live sync stay
 * out of that group.
 */
interface AccountDataPages {
  todoSettings: TodoSettings;
  connectors: Connectors;
  connectorAuthorization: ConnectorAuthorization;
  account: Account;
  people: People;
  voice: Voice;
  contacts: Contacts;
}

export interface WiredAccountData extends AccountDataPages {
  appIcons: AppIcons;
  liveSync: LiveSync;
  pages: AccountDataPages;
}

const run = withoutWaiting('[account] a service could not follow a change:');

/**
 * Builds the services and ties their changes to the windows. Everything that is only reached
 * through a function in the surroundings is looked up inside a callback, when the change happens,
 * and not during the build.
 */
export function wireAccountData(surroundings: AccountDataSurroundings): WiredAccountData {
  const { api, generation, library, windows, cache, drawSvg } = surroundings;
  const announce = (change: LibraryChange) => windows.send('libraryChanged', change);

  /** Tells of changes that bear on which to-dos need the user. */
  function announceAndRecount(change: LibraryChange): void {
    // The pages hear of the change first; the recount is then started without holding up the
    // caller.
    announce(change);
    run(surroundings.needsYou.refreshSettings);
  }

  // Built ahead of the other pages because the authorization below needs its `status`.
  const connectors = createConnectors({
    api,
    cache,
    generation,
    fetch: network.fetch,
    drawSvg,
    onDoubt: () => announce({ kind: 'settings' }),
  });
  const pages: AccountDataPages = {
    todoSettings: createTodoSettings({
      api,
      landNewTodos: library.landNewTodos,
      placeTodos: library.placeTodos,
      generation,
      // These settings bear on the to-dos that need the user, so the count is refreshed too; the
      // account's own changes further down are only announced.
      onChange: () => announceAndRecount({ kind: 'settings' }),
    }),
    connectors,
    connectorAuthorization: wireAuthorization(surroundings, connectors),
    account: createAccount({
      api,
      openExternal: (address) => shell.openExternal(address),
      upgradeUrl: new URL('/dashboard/subscription/upgrade', surroundings.target.accountWebUrl).href,
      generation,
      now: Date.now,
      store: surroundings.localData.open,
      onChange: () => announce({ kind: 'settings' }),
      // Keeps the live meeting side in step when the account's language changes, in addition to
      // what `onChange` announces.
      onLanguageChange: (code) => surroundings.live().noteLanguage(code),
    }),
    people: createPeople({
      api,
      library,
      generation,
      onChange: announceAndRecount,
    }),
    voice: createVoice({ api, onChange: announce }),
    contacts: createContacts({ api, generation, syncTodos: () => library.sync('todos'), onChange: announce }),
  };

  // The same instances appear twice, spread for other services and whole under `pages`, so both
  // routes share one state.
  return {
    ...pages,
    pages,
    appIcons: createAppIcons({ dir: surroundings.inUserData('app-icons'), render: drawIcon }),
    liveSync: createLiveSync({
      library,
      schedule,
      refreshDevices: () => surroundings.agents().agentsStatus.sync(),
      refreshConversation: () => surroundings.chat().currentConversation.refresh(),
      // Takes up again the sends to agents and the thread starts. Both begin at once and nobody
      // waits for them; `allSettled` keeps a rejection of one from hiding the other or going
      // unhandled.
      resumeWrites() {
        const { agentSends, threadStarter } = surroundings.agentWork();
        void Promise.allSettled([agentSends.resume(), threadStarter.resume()]);
      },
      // News of people that arrives by sync takes the same path as a change made through `people`,
      // recount included.
      peopleChanged: () => announceAndRecount({ kind: 'people' }),
      // Read at each call, so a flag that changes later is followed. Only an exact `true` counts:
      // a flag that is missing or holds another value means no.
      contextLayer: () => surroundings.experiments.flags()[CONTEXT_LAYER] === true,
    }),
  };
}

/**
 * Joins the authorization flow to the browser it opens and to the window that asked for it. That
 * window is known only by its id and looked up anew at each step, since it may have closed in
 * between.
 */
function wireAuthorization(
  { platform, generation, windows }: AccountDataSurroundings,
  connectors: Connectors,
) {
  return createConnectorAuthorization({
    generation,
    now: Date.now,
    schedule,
    status: connectors.status,
    open(url, windowId) {
      // If the window is gone, `owner` is undefined and so is `placement`. Otherwise the work area
      // is that of the display which the window overlaps most, so with two screens the browser is
      // placed by the one where the person is working.
      const owner = windows.windowOf(windowId)?.native.getBounds();
      return openConnectorBrowser(url, {
        platform,
        env: process.env,
        root: tmpdir(),
        placement: owner && { owner, workArea: screen.getDisplayMatching(owner).workArea },
        openExternal: (address) => shell.openExternal(address),
        schedule,
        // Leftovers of the browser are only logged, so a failed clean-up does not fail the
        // authorization.
        failed: () => console.warn('[connectors] Could not clean up the authorization browser.'),
      });
    },
    // Brings back the window that began the authorization. Showing comes first, as a hidden window
    // has to be visible before it can take the focus; a closed one is passed over.
    focus(windowId) {
      const window = windows.windowOf(windowId);
      window?.show();
      window?.focus();
    },
    failed: () => console.warn('[connectors] Authorization browser operation failed.'),
  });
}

/**
 * Gives the icon as PNG bytes, or null where the system returns an empty picture. The thumbnail
 * may come in another size than the one asked for, hence the resize before encoding. A rejected
 * thumbnail request is not caught here and reaches whoever called `render`.
 */
async function drawIcon(application: string): Promise<Buffer | null> {
  const thumbnail = await nativeImage.createThumbnailFromPath(application, APP_ICON_SIZE);
  return thumbnail.isEmpty() ? null : thumbnail.resize(APP_ICON_SIZE).toPNG();
}
