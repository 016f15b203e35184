/** What the back end passes on to a conversation's computer: undoing changes, its tools, what there is to review. */
import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { isStatus, refusalCode } from '../../account/back-end/quarro-api-error.ts';
import { oneOf, recordOf, textOf } from '../../base/values/stored-values.ts';
import type { Library } from '../../library/library.ts';
import { AgentsError, failedTo, logFailure } from '../agents-error.ts';
import type { AgentsComputer } from '../computer/agents-status.ts';
import type { ConversationTools, ToolSwitch } from '../messages/agent-tools.ts';
import {
  CHANGE_REFUSALS,
  type ChangeUndoResult,
  isUndoPreview,
  type ReviewTargets,
  type UndoOutcome,
  type UndoPreview,
} from '../messages/change-undo.ts';
import { reviewFailure, toolsFailure, undoFailure } from './refusal-texts.ts';

export interface ComputerActionsDeps {
  api: Pick<
    QuarroApi,
    | 'getAgentReviewTargets'
    | 'previewAgentUndo'
    | 'undoAgentTurn'
    | 'listAgentTools'
    | 'setAgentTool'
    | 'undoComputerChange'
  >;
  library: Pick<Library, 'getAgentConversation'>;
  /**
   * A function, so that a computer's name is looked up when a failure is worded and not when the
   * actions are created.
   */
  computers: () => readonly Pick<AgentsComputer, 'deviceId' | 'name'>[];
  /** Never fails. */
  refresh: (sessionId: string) => Promise<unknown>;
  wording: Pick<DeviceWording, 'onComputer'>;
}

export interface ComputerActions {
  reviewTargets: (sessionId: string) => Promise<ReviewTargets>;
  /** None where the computer can't tell beforehand; the undo may be asked for all the same. */
  previewUndo: (sessionId: string, taskId: string) => Promise<UndoPreview | undefined>;
  /**
   * Resolves to scope_changed when the back end refuses for that reason, and to undefined once the
   * undo is done. Other failures are thrown.
   */
  undo: (sessionId: string, taskId: string, scope?: string) => Promise<UndoOutcome>;
  listTools: (sessionId: string) => Promise<ConversationTools>;
  setTool: (
    sessionId: string,
    kind: ToolSwitch,
    name: string,
    enabled: boolean,
  ) => Promise<ConversationTools>;
  /** Takes back one change that the product AI made to a file. */
  undoChange: (sessionId: string, deviceId: string, checkpointId: string) => Promise<ChangeUndoResult>;
}

export function createComputerActions(deps: ComputerActionsDeps): ComputerActions {
  const { api, library, computers, refresh, wording } = deps;
  const nameOf = (deviceId: string | undefined) =>
    computers().find((each) => each.deviceId === deviceId)?.name;

  // Finds the name to put into a failure's text. A conversation that can't be loaded gives none,
  // so that this lookup never hides the failure being reported. One whose provider is tovra gives
  // none either.
  async function computerOf(sessionId: string): Promise<string | undefined> {
    const conversation = await library.getAgentConversation(sessionId).catch(() => undefined);
    return conversation?.provider === 'tovra' ? undefined : nameOf(conversation?.deviceId);
  }

  // Never resolves: it throws the text with the computer's name worked in and keeps the first
  // failure as the cause. Callers return it, so their own result types stay as they are.
  async function refuse(sessionId: string, cause: unknown, text: string): Promise<never> {
    throw new AgentsError(wording.onComputer(text, await computerOf(sessionId)), { cause });
  }

  return {
    reviewTargets: (sessionId) =>
      api.getAgentReviewTargets(sessionId).catch((failure) => {
        logFailure('list review targets', failure);
        return refuse(sessionId, failure, reviewFailure(failure, t('agent.review.not-loaded')));
      }),

    async previewUndo(sessionId, taskId) {
      try {
        const preview = await api.previewAgentUndo(sessionId, taskId);
        // A preview that doesn't fit the task falls through to the throw at the end, outside the
        // try, so that the catch doesn't take it for a refusal by the back end.
        if (isUndoPreview(preview, taskId)) return preview;
      } catch (cause) {
        const code = refusalCode(cause);
        // The code matters as much as the status: a bare 404 means that there is no preview to be
        // had, while a 404 with task_not_found goes on to a text of its own.
        if (code === 'device_unsupported' || (!code && isStatus(cause, 404))) return undefined;
        // The texts of these two for an undo would say that files may have changed.
        const hasOwnText = code && code !== 'device_failed' && code !== 'device_timeout';
        if (hasOwnText) return refuse(sessionId, cause, undoFailure(cause));
        throw new AgentsError(t('agent.refused.undo.preview-failed'), { cause });
      }
      throw new AgentsError(t('agent.refused.undo.preview-failed'));
    },

    async undo(sessionId, taskId, scope) {
      try {
        await api.undoAgentTurn(sessionId, taskId, scope);
      } catch (failure) {
        // Handed back as an outcome, before anything is logged or refreshed, so that the caller
        // can act on it.
        if (refusalCode(failure) === 'undo_scope_changed') return 'scope_changed';
        logFailure('undo a turn', failure);
        // Not awaited, so that the user gets the message without waiting for the refresh. This
        // relies on refresh never failing, as a rejection here would go unhandled.
        void refresh(sessionId);
        return refuse(sessionId, failure, undoFailure(failure));
      }
      // Awaited, unlike after a failure: once the undo resolves, the refresh has finished.
      await refresh(sessionId);
      return undefined;
    },

    listTools: (sessionId) =>
      api.listAgentTools(sessionId).catch((failure) => {
        logFailure('list the tools', failure);
        return refuse(sessionId, failure, toolsFailure(failure, t('agent.refused.tools.failed')));
      }),

    setTool: (sessionId, kind, name, enabled) =>
      api.setAgentTool(sessionId, kind, name, enabled).catch((failure) => {
        logFailure('switch a tool', failure);
        return refuse(sessionId, failure, toolsFailure(failure, t('agent.tools.change-failed')));
      }),

    // The device is given here, so its name comes straight from the list without loading the
    // conversation. A call that fails is told as offline for device_offline and as unreachable for
    // everything else.
    async undoChange(sessionId, deviceId, checkpointId) {
      const answer = await api.undoComputerChange(deviceId, sessionId, checkpointId).catch((failure) => {
        const isOffline = refusalCode(failure) === 'device_offline';
        const text = t(`agent.refused.undo.${isOffline ? 'offline' : 'unreachable'}`);
        throw failedTo('reach the Mac to undo a change', failure, wording.onComputer(text, nameOf(deviceId)));
      });
      // A reply that arrived may still be a refusal, told in its body and not by its status.
      return changeUndoOf(answer);
    },
  };
}

/**
 * Sorts the reply by its body: status ok with deleted true gives kind deleted, and any other value
 * of deleted gives restored. A path that is missing becomes an empty one. A code listed in
 * CHANGE_REFUSALS, such as changed_since, is returned for the caller to word, and anything else is
 * logged and thrown.
 */
function changeUndoOf(answer: unknown): ChangeUndoResult {
  const { status, deleted, path, code } = recordOf(answer);
  if (status === 'ok')
    return { status, kind: deleted === true ? 'deleted' : 'restored', path: textOf(path) ?? '' };
  const refusal = oneOf(CHANGE_REFUSALS, code);
  if (refusal) return { status: 'refused', code: refusal };
  console.error('[agents] undo answered', textOf(code));
  throw new AgentsError(t('agent.refused.undo.not-undone'));
}
