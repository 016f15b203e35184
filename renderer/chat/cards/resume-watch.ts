/**
 * What the user answers on a card goes to the product AI as a message of the chat. The card follows that message's
 * turn for as long as it is on screen and the user is signed in.
 */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { HeldResume, ResumeSent } from '../../../main/chat/chat-send.ts';
import { endsTurn } from '../../../main/conversation/events/open-turns.ts';

export interface HandedOver extends HeldResume {
  /** This computer still holds the message. */
  waits: boolean;
}

export interface ResumeWatch {
  /** Returns what ends it. */
  start: () => () => void;
  /** Aborted while nothing is followed. */
  life: () => AbortSignal;
  /** Nothing when the card had been answered already. */
  handOver: (
    send: () => Promise<ResumeSent | { alreadyAnswered: true } | { alreadyConnected: true }>,
  ) => Promise<HandedOver | undefined>;
}

export function createResumeWatch(
  { auth, chat }: Pick<BridgeObject, 'auth' | 'chat'>,
  sessionId: string,
  onEnded: (turn: HeldResume) => void,
): ResumeWatch {
  let life = AbortSignal.abort();
  /** A turn can end before the core has said which one it is. */
  let endedMeanwhile: HeldResume[] | undefined;

  function start() {
    const own = new AbortController();
    life = own.signal;
    const stopTurns = chat.onTurn(({ taskId, status, goesAgain, ...update }) => {
      // One that the network held up is no end: who took it for one would do by hand what is done later anyway.
      if (update.sessionId !== sessionId || !endsTurn(status) || goesAgain) return;
      const turn = { taskId, failed: status !== 'completed' };
      endedMeanwhile?.push(turn);
      onEnded(turn);
    });
    const stopAuth = auth.onChange(({ status }) => {
      if (status !== 'signed_in') stop();
    });
    function stop() {
      stopTurns();
      stopAuth();
      own.abort();
    }
    return stop;
  }

  const handOver: ResumeWatch['handOver'] = async (send) => {
    const ended: HeldResume[] = [];
    endedMeanwhile = ended;
    try {
      const sent = await send();
      if (!('taskId' in sent)) return undefined;
      const turn = ended.findLast(({ taskId }) => taskId === sent.taskId);
      return { taskId: sent.taskId, failed: turn?.failed ?? false, waits: sent.kept && !turn };
    } finally {
      endedMeanwhile = undefined;
    }
  };

  return { start, life: () => life, handOver };
}
