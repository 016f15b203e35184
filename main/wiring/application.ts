import type { wireAccount } from './wire-account.ts';
import type { WiredAccountData } from './wire-account-data.ts';
import type { WiredAgentWork } from './wire-agent-work.ts';
import type { WiredAgents } from './wire-agents.ts';
import type { WiredAttention } from './wire-attention.ts';
import type { wireBasics } from './wire-basics.ts';
import type { WiredChat } from './wire-chat.ts';
import type { WiredDictation } from './wire-dictation.ts';
import type { WiredFeatures } from './wire-features.ts';
import type { WiredFiles } from './wire-files.ts';
import type { WiredLibrary } from './wire-library.ts';
import type { WiredLive } from './wire-live.ts';
import type { WiredMeetings } from './wire-meetings.ts';
import type { wireMenus } from './wire-menus.ts';
import type { wirePersonal } from './wire-personal.ts';
import type { WiredSettings } from './wire-settings.ts';
import type { wireStores } from './wire-stores.ts';
import type { wireTray } from './wire-tray.ts';
import type { MainWindows } from './wire-windows.ts';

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
