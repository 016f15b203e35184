/** Choosing who the main chat is with. The choice shows at once; the lists tell later that it holds. */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { showMainChatFailure } from '../../conversation/main-chat/main-chat-notice.ts';
import { undoMainChat } from '../../conversation/main-chat/set-main-chat.ts';
import { createStore } from '../../kit/data/store.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import { type AgentChoice, labelOf } from './agent-choices.ts';

export interface PickingApi {
  library: Pick<BridgeObject['library'], 'setMainChat'>;
  agents: Pick<BridgeObject['agents'], 'createConversation'>;
}

interface PickedAgent {
  provider: MarkedProvider;
  /** The main chat that it began from. It has taken effect once that is another one. */
  from: string | undefined;
  /** The core has answered: the next one may follow, also where the lists can't be read. */
  answered?: true;
}

export interface PickingState {
  pick?: PickedAgent;
  undo?: { sessionId: string; ifMainChat: string; label: string };
}

/** The choice that shows before the lists know of it. */
export function shownPick({ pick }: PickingState, mainId: string | undefined): PickedAgent | undefined {
  return pick?.from === mainId ? pick : undefined;
}

export function createPicking(api: PickingApi) {
  const state = createStore<PickingState>({});

  /** Where the main chat changes elsewhere meanwhile, the next choice doesn't wait for the answer to the last. */
  let newest: PickedAgent | undefined;

  async function pick({ provider, name, chat }: AgentChoice, mainId: string | undefined) {
    const underWay = shownPick(state.get(), mainId);
    if (underWay && !underWay.answered) return;
    const own: PickedAgent = { provider, from: mainId };
    newest = own;
    state.set({ pick: own });
    try {
      const sessionId = chat?.sessionId ?? (await newThread(api, provider));
      const outcome = await api.library.setMainChat(sessionId);
      if (!outcome.ok) throw new Error(outcome.reason);
      const { changed, previous, mainChat } = outcome;
      const label = labelOf(name, chat ? chat.title : t('main-chat.new-thread-note'));
      const undo = changed &&
        previous && { sessionId: previous.sessionId, ifMainChat: mainChat.sessionId, label };
      if (newest !== own) return;
      // The lists may have been quicker than the answer.
      const isPending = changed && state.get().pick === own;
      state.set({ pick: isPending ? { ...own, answered: true } : undefined, undo: undo || undefined });
    } catch (failure) {
      if (newest === own) state.set({});
      showMainChatFailure(
        failure instanceof NoFolder ? failure.message : t('main-chat.switch-failed', { agent: name }),
      );
    }
  }

  return {
    state,
    pick,
    /** What the lists now say. A choice that has taken effect is over, also when its main chat comes back later. */
    follow(mainId: string | undefined) {
      const { pick: held, undo } = state.get();
      if (held && held.from !== mainId) state.set({ undo });
    },
    undo() {
      const { undo } = state.get();
      state.set({ ...state.get(), undo: undefined });
      if (undo) void undoMainChat(api, undo);
    },
  };
}

/** An agent on this computer has no folder to begin in. */
export class NoFolder extends Error {
  constructor() {
    super(onThis(t('errors.no-shared-folder')));
  }
}

/** The core makes the product AI's chat and the main chat in one request. */
export async function newThread(
  { agents }: Omit<PickingApi, 'library'>,
  provider: MarkedProvider,
): Promise<string> {
  if (provider === 'noriva') return 'new';
  const started = await agents.createConversation(provider);
  if ('needsFolder' in started) throw new NoFolder();
  return started.sessionId;
}
