/** The way of one decision, from the press to the product AI. Once it is held, only that very decision goes again. */
import type { BridgeObject } from '../../../../main/bridge/tables/bridge-object.ts';
import type { HeldApproval } from '../../../../main/chat/chat-send.ts';
import type { ApprovalDecision } from '../../../../main/conversation/cards/ask-cards.ts';
import { createStore } from '../../../kit/data/store.ts';
import { createResumeWatch } from '../resume-watch.ts';

/** `queued` while this computer holds it, `settled` when the card turned out to be answered already. */
export type DecisionPhase = 'idle' | 'sending' | 'queued' | 'sent' | 'settled' | 'failed';
export type HeldDecision = NonNullable<HeldApproval['resume']>;

export interface DecisionState {
  phase: DecisionPhase;
  held?: HeldDecision;
}

export function takesDecision(phase: DecisionPhase): boolean {
  return phase === 'idle' || phase === 'failed';
}

export function createDeciding(
  api: Pick<BridgeObject, 'auth' | 'chat'>,
  sessionId: string,
  { eventId, functionCallId, resume }: Pick<HeldApproval, 'eventId' | 'functionCallId' | 'resume'>,
) {
  const state = createStore<DecisionState>(resume ? holding(resume) : { phase: 'idle' });
  let busy = false;

  const watch = createResumeWatch(api, sessionId, ({ taskId, failed }) => {
    const { held } = state.get();
    if (held?.taskId === taskId) state.set({ phase: failed ? 'failed' : 'sent', held: { ...held, failed } });
  });

  async function decide(chosen: ApprovalDecision) {
    const life = watch.life();
    const before = state.get();
    if (busy || life.aborted || !takesDecision(before.phase)) return;
    busy = true;
    state.set({ ...before, phase: 'sending' });
    const after = await send(before.held?.decision ?? chosen);
    busy = false;
    if (!life.aborted) state.set(after);
  }

  async function send(decision: ApprovalDecision): Promise<DecisionState> {
    try {
      const sent = await watch.handOver(() =>
        api.chat.answerApproval(sessionId, { eventId, functionCallId, ...decision }),
      );
      if (!sent) return { ...state.get(), phase: 'settled' };
      const held = { taskId: sent.taskId, failed: sent.failed, decision };
      return sent.failed || sent.waits ? holding(held) : { phase: 'sent', held };
    } catch {
      const { held } = state.get();
      return { phase: 'failed', held: held && { ...held, failed: true } };
    }
  }

  /** What a later read of the chat says this computer holds. */
  function hold(read: HeldDecision | undefined) {
    if (!read || watch.life().aborted) return;
    if (read.failed || read.taskId !== state.get().held?.taskId) state.set(holding(read));
  }

  return { state, start: watch.start, decide, hold };
}

function holding(held: HeldDecision): DecisionState {
  return { phase: held.failed ? 'failed' : 'queued', held };
}
