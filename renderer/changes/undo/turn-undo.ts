/** Putting a turn's changes back. Nothing is undone that the user hasn't seen a preview of, where there can be one. */
import type { UndoPreview } from '../../../main/agents/messages/change-undo.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { createStore } from '../../kit/data/store.ts';
import { onAny } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';
import { previewTotal } from './undo-words.ts';

export interface UndoneTurn {
  sessionId: string;
  taskId: string;
  provider: ConversationProvider;
}

interface UndoStanding {
  sheet?: { preview?: UndoPreview };
  busy: boolean;
  message?: string;
}

export function createTurnUndo(
  agents: Pick<BridgeObject['agents'], 'previewUndo' | 'undo'>,
  { sessionId, taskId, provider }: UndoneTurn,
) {
  const standing = createStore<UndoStanding>({ busy: false });

  async function preview(when: 'first' | 'moved') {
    standing.set({ busy: true });
    try {
      const found = await agents.previewUndo(sessionId, taskId);
      if (found)
        standing.set({
          busy: false,
          sheet: { preview: found },
          message: when === 'moved' ? t('agent.undo.moved') : undefined,
        });
      else if (provider === 'claude' && when === 'first') standing.set({ busy: false, sheet: {} });
      else standing.set({ busy: false, message: onAny(t('agent.undo.no-preview')) });
    } catch (error) {
      standing.set({ busy: false, message: failureText(error, t('agent.undo.preview-failed')) });
    }
  }

  async function confirm() {
    const { sheet, busy } = standing.get();
    if (!sheet || busy) return;
    if (sheet.preview && previewTotal(sheet.preview, 'restore') === 0) return cancel();
    standing.set({ sheet, busy: true });
    try {
      const outcome = await agents.undo(sessionId, taskId, sheet.preview?.scope);
      if (outcome === 'scope_changed') await preview('moved');
      else standing.set({ busy: false });
    } catch (error) {
      standing.set({ sheet, busy: false, message: failureText(error, t('agent.undo.failed')) });
    }
  }

  function cancel() {
    const { busy, message } = standing.get();
    // Only a failure outlasts the sheet: the other message speaks of the preview that stood there.
    if (!busy) standing.set({ busy, message: message === t('agent.undo.moved') ? undefined : message });
  }

  return { standing, ask: () => preview('first'), confirm, cancel };
}
