/** What is drawn of a message to Tovra while the conversation doesn't hold all of it, and what may be sent again. */
import type { ChatTurnUpdate } from '../../../main/chat/chat-turn.ts';
import type { TovraMessage } from '../../../main/conversation/threads/tovra.ts';

export interface Reply {
  id: string;
  text: string;
}

export interface SentEntry {
  key: string;
  text: string;
  startedAt: string;
  status: 'sending' | ChatTurnUpdate['status'];
  /** Once the core has taken it. */
  taskId?: string;
  ranAt?: string;
  messages: readonly Reply[];
  error?: string;
  errorCode?: string;
  /** The core or the back end didn't take it, so Tovra never saw it. */
  refused?: boolean;
  /** It waits for the connection. */
  goesAgain?: boolean;
}

/** The pieces of an entry that aren't saved yet. */
export interface ShownSend {
  entry: SentEntry;
  asked?: string;
  replies: readonly Reply[];
  /** Since when, until it has ended. */
  working?: string;
  /** Behind an earlier one. */
  waiting: boolean;
  failure?: string;
  retryable: boolean;
}

/** The failures after which a message may go again. After any other Tovra may have it, and would get it twice. */
const RETRYABLE: readonly unknown[] = ['tovra_unavailable', 'tovra_link_failed', 'tovra_chat_rejected'];

export function tovraRetryable(code: string | undefined): boolean {
  return RETRYABLE.includes(code);
}

export function hasEnded(status: SentEntry['status']): boolean {
  return status === 'completed' || status === 'failed' || status === 'aborted';
}

export function shownSends(sent: readonly SentEntry[], messages: readonly TovraMessage[]): ShownSend[] {
  const first = sent.findIndex(({ status }) => !hasEnded(status));
  return sent
    .map((entry, place): ShownSend => {
      const saved = entry.taskId ? messages.filter(({ taskId }) => taskId === entry.taskId) : [];
      const isSaved = (kind: TovraMessage['kind']) => saved.some((message) => message.kind === kind);
      const isWorking = !hasEnded(entry.status);
      return {
        entry,
        asked: isSaved('user') ? undefined : entry.text,
        replies: entry.messages.filter((reply) => !saved.some(({ id }) => id === reply.id)),
        working: isWorking ? (entry.ranAt ?? entry.startedAt) : undefined,
        waiting: isWorking && place > first,
        failure: isSaved('failed') ? undefined : entry.error,
        retryable: entry.status === 'failed' && (entry.refused === true || tovraRetryable(entry.errorCode)),
      };
    })
    .filter(({ working, asked, replies, failure }) => working || asked || replies.length > 0 || failure);
}

/** The words to send again, when the conversation ends in a failure that allows it. */
export function retryOf(messages: readonly TovraMessage[]): string | undefined {
  const last = messages.at(-1);
  if (last?.kind !== 'failed' || !tovraRetryable(last.code)) return undefined;
  const asked = messages.findLast(({ kind }) => kind === 'user');
  return asked?.kind === 'user' ? asked.text : undefined;
}
