/**
 * The messages that one pane sent to Tovra, from the press of Send until the conversation holds them and their replies.
 * They travel as chat messages, and their replies come back as the chat's turn updates.
 */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ChatTurnUpdate } from '../../../main/chat/chat-turn.ts';
import { tovraErrorText } from '../../../main/conversation/threads/tovra.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { createStore } from '../../kit/data/store.ts';
import { t } from '../../kit/translator.ts';
import { hasEnded, type SentEntry } from './tovra-rules.ts';

interface TovraSendsDeps {
  chat: Pick<BridgeObject['chat'], 'send' | 'stop' | 'onTurn'>;
  sessionId: string;
  onEnded: () => void;
  /** Takes the words of a refused message that no pane shows any more: they are nowhere else. */
  giveBack: (text: string) => void;
}

export type TovraSends = ReturnType<typeof createTovraSends>;

export function createTovraSends({ chat, sessionId, onEnded, giveBack }: TovraSendsDeps) {
  const sent = createStore<readonly SentEntry[]>([]);
  /** An update may come before the answer that names its task. */
  const early = new Map<string, ChatTurnUpdate>();
  let lastKey = 0;
  let isWatched = false;
  let stopFollowing: (() => void) | undefined;

  async function send(text: string, replacing?: string) {
    const key = String(++lastKey);
    const startedAt = new Date().toISOString();
    sent.set([...without(replacing), { key, text, startedAt, status: 'sending', messages: [] }]);
    try {
      const { taskId } = await chat.send(sessionId, text);
      change(key, { taskId, status: 'queued' });
      const update = early.get(taskId);
      if (update) follow(update);
    } catch (error) {
      change(key, { status: 'failed', refused: true, error: failureText(error, t('agent.send-failed')) });
    }
    windUp();
  }

  async function cancel(key: string) {
    const taskId = sent.get().find((entry) => entry.key === key)?.taskId;
    if (!taskId) return;
    // It fails when the reply has begun, which the entry then shows.
    await chat.stop(taskId).then(
      () => sent.set(without(key)),
      () => {},
    );
  }

  /** Follows the replies until the answered function is called. */
  function watch(): () => void {
    isWatched = true;
    stopFollowing ??= chat.onTurn(follow);
    return () => {
      isWatched = false;
      windUp();
    };
  }

  function follow(update: ChatTurnUpdate) {
    const { taskId, status, messages = [], error, errorCode, refused } = update;
    const entry = sent.get().find((each) => each.taskId === taskId);
    if (!entry) {
      if (sent.get().some((each) => each.status === 'sending')) early.set(taskId, update);
      return;
    }
    change(entry.key, {
      status,
      messages,
      errorCode,
      // One that ran is in the conversation, whatever became of it.
      refused: refused && !entry.ranAt,
      error: errorCode ? tovraErrorText(t, errorCode) : error,
      ranAt: entry.ranAt ?? (status === 'running' ? new Date().toISOString() : undefined),
    });
    if (isWatched && hasEnded(status)) onEnded();
    windUp();
  }

  /** Lets go of the messages when the pane has gone. Each is still followed for as long as it may be refused. */
  function windUp() {
    if (isWatched) return;
    returnRefused();
    if (sent.get().some(({ status }) => status === 'sending' || status === 'queued')) return;
    stopFollowing?.();
    stopFollowing = undefined;
  }

  /** Also for when the window closes around the pane. */
  function returnRefused() {
    for (const { key, text } of sent.get().filter(({ refused }) => refused)) {
      giveBack(text);
      sent.set(without(key));
    }
  }

  function change(key: string, fields: Partial<SentEntry>) {
    sent.set(sent.get().map((entry) => (entry.key === key ? { ...entry, ...fields } : entry)));
  }

  function without(key: string | undefined): SentEntry[] {
    return sent.get().filter((entry) => entry.key !== key);
  }

  return { sent, send, cancel, watch, returnRefused };
}
