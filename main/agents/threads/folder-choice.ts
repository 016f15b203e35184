/** Which folder a new conversation starts in when nobody picked one, and the sharing of one on the way there. */
import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { pause, type Schedule } from '../../base/schedule.ts';
import { present } from '../../base/values/stored-values.ts';
import type { ConversationAgent } from '../../conversation/threads/agent-providers.ts';
import type { Library } from '../../library/library.ts';
import { AgentsError, failedTo } from '../agents-error.ts';
import type { AgentsStatus } from '../computer/agents-status.ts';
import type { FolderOffer, ListedFolder } from '../folders/shared-folder.ts';
import type { FolderNeed } from './conversation-start.ts';

/** A folder that was just shared takes its way through the daemon to the back end. */
const SHARED_WITHIN_MS = 10_000;
const SHARED_POLL_MS = 500;

export interface FolderChoiceDeps {
  api: Pick<QuarroApi, 'listDesktopDevices'>;
  library: Pick<Library, 'lastAgentWorkspace'>;
  status: () => Pick<AgentsStatus, 'thisMacId' | 'devices'>;
  folders: {
    read: () => Promise<ListedFolder[]>;
    recent: (provider: ConversationAgent) => Promise<FolderOffer | undefined>;
    /** Shares it, and answers its real path. */
    use: (path: string) => Promise<string>;
    idOf: (path: string) => string | undefined;
    heldElsewhere: () => boolean;
    choose: () => Promise<string | undefined>;
  };
  wording: Pick<DeviceWording, 'onThis' | 'onAny'>;
  schedule: Schedule;
}

/** A page's answer to a needed folder. */
interface NamedFolder {
  provider: ConversationAgent;
  path: string;
}

type Shared = { id: string } | 'cancelled' | 'unconfirmed';

export function createFolderChoice({ api, library, status, folders, wording, schedule }: FolderChoiceDeps) {
  /** Every folder that was found for a page, which may show the offer long after the agent has moved on. */
  const detected = new Set<string>();

  async function look(provider: ConversationAgent): Promise<{ need: FolderNeed; recent?: FolderOffer }> {
    const [shared, recent] = await Promise.all([
      folders.read().catch(() => []),
      folders.recent(provider).catch(() => undefined),
    ]);
    if (recent) detected.add(recent.path);
    const isShared = shared.some(({ path }) => path === recent?.path);
    return { need: present({ provider, folders: shared, detected: isShared ? undefined : recent }), recent };
  }

  /** A page shares only what was found for it: any other folder takes the user's own pick in the dialog. */
  async function offered({ provider, path }: NamedFolder): Promise<string> {
    const { need } = await look(provider);
    if (detected.has(path) || need.folders.some((folder) => folder.path === path)) return path;
    throw new AgentsError(t('errors.folder-gone'));
  }

  async function listedFolders(deviceId: string | undefined) {
    const devices = await api.listDesktopDevices().catch(() => []);
    return devices.find((device) => device.deviceId === deviceId)?.workspaces ?? [];
  }

  async function markedFolder(deviceId: string | undefined): Promise<string | undefined> {
    const known = status().devices.find((device) => device.deviceId === deviceId);
    const workspaces = known ? known.workspaces : await listedFolders(deviceId);
    return workspaces?.find((folder) => folder.default)?.id;
  }

  async function confirmation(deviceId: string, path: string): Promise<Shared> {
    for (let waited = 0; ; waited += SHARED_POLL_MS) {
      const id = folders.idOf(path);
      if (id && (await listedFolders(deviceId)).some((folder) => folder.id === id)) return { id };
      if (waited >= SHARED_WITHIN_MS) return 'unconfirmed';
      await pause(schedule, SHARED_POLL_MS);
    }
  }

  return {
    /**
     * The folder of the last conversation there, else the default one. A first conversation that brings nothing
     * along belongs where its agent worked lately: `firstOf` names that agent.
     */
    async usualFolder(
      deviceId: string | undefined,
      firstOf?: ConversationAgent,
    ): Promise<{ workspaceId: string | undefined } | { needsFolder: FolderNeed }> {
      const last = await library.lastAgentWorkspace(deviceId).catch(() => undefined);
      if (last) return { workspaceId: last };
      const found = firstOf && (await look(firstOf));
      if (found?.need.detected) return { needsFolder: found.need };
      const recentId = found?.recent && folders.idOf(found.recent.path);
      return { workspaceId: recentId ?? (await markedFolder(deviceId)) };
    },

    needsFolder: async (provider: ConversationAgent) => ({ needsFolder: (await look(provider)).need }),

    /** Where none is named, the user is asked for one. */
    async share(named?: NamedFolder): Promise<Shared> {
      const { thisMacId } = status();
      if (!thisMacId) throw new AgentsError(wording.onThis(t('errors.connect-first')));
      if (folders.heldElsewhere()) throw new AgentsError(wording.onThis(t('errors.daemon-elsewhere')));
      const chosen = await (named ? offered(named) : folders.choose());
      if (chosen === undefined) return 'cancelled';
      const path = await folders.use(chosen).catch((failure) => {
        const ownWords = failure instanceof Error ? failure.message : '';
        throw failedTo('share the folder', failure, ownWords || t('errors.share-folder-failed'));
      });
      return confirmation(thisMacId, path);
    },
  };
}
