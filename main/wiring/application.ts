import type { wireAccount } from './account/wire-account.ts';
import type { WiredAccountData } from './account/wire-account-data.ts';
import type { WiredChat } from './account/wire-chat.ts';
import type { WiredLibrary } from './account/wire-library.ts';
import type { wirePersonal } from './account/wire-personal.ts';
import type { wireStores } from './account/wire-stores.ts';
import type { WiredAgentWork } from './agents/wire-agent-work.ts';
import type { WiredAgents } from './agents/wire-agents.ts';
import type { WiredDictation } from './dictation/wire-dictation.ts';
import type { WiredFiles } from './files/wire-files.ts';
import type { WiredLive } from './meetings/wire-live.ts';
import type { WiredMeetings } from './meetings/wire-meetings.ts';
import type { WiredAttention } from './shell/wire-attention.ts';
import type { WiredFeatures } from './shell/wire-features.ts';
import type { wireMenus } from './shell/wire-menus.ts';
import type { WiredSettings } from './shell/wire-settings.ts';
import type { wireTray } from './shell/wire-tray.ts';
import type { MainWindows } from './shell/wire-windows.ts';
import type { wireBasics } from './wire-basics.ts';

/** All of it, once it is built. Only what concerns every area is handed this: requests, the sign-in, start and end. */
export interface Application
  extends ReturnType<typeof wireBasics>,
    ReturnType<typeof wireAccount>,
    ReturnType<typeof wireStores>,
    ReturnType<typeof wirePersonal>,
    WiredLibrary {
  windows: MainWindows;
  meetings: WiredMeetings;
  live: WiredLive;
  features: WiredFeatures;
  attention: WiredAttention;
  agents: WiredAgents;
  accountData: WiredAccountData;
  chatting: WiredChat;
  filing: WiredFiles;
  agentWork: WiredAgentWork;
  settings: WiredSettings;
  dictating: WiredDictation;
  tray: ReturnType<typeof wireTray>;
  menus: ReturnType<typeof wireMenus>;
}
