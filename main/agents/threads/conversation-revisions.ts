import { hash } from 'node:crypto';
import type { TurnItem } from '../../conversation/events/turn-item.ts';
import type { ConversationMessage } from '../../conversation/message-list/conversation-message.ts';
import type { AnyConversation, ChangedMessage, ConversationNews } from './conversation-news.ts';

/** More than all windows show at once. One that was forgotten is simply told whole. */
const FOLLOWED = 32;

/** What stood at a place, and since which revision. Nothing of its words is kept. */
interface Mark {
  digest: string;
  since: number;
}

/** A running turn may have done a thousand steps. */
interface MessageMark extends Mark {
  steps: Mark[];
}

/** Tells what is new in a conversation to a page that has it at some revision; at 0, it has nothing. */
export function createConversationRevisions() {
  const followed = new Map<string, MessageMark[]>();
  const digests = new WeakMap<object, string>();
  let newest = 0;

  function keep(sessionId: string, marks: MessageMark[]) {
    followed.delete(sessionId);
    followed.set(sessionId, marks);
    const [oldest] = followed.keys();
    if (followed.size > FOLLOWED && oldest !== undefined) followed.delete(oldest);
  }

  function digestOf<Part extends object>(part: Part, wordsOf: (part: Part) => object): string {
    const known = digests.get(part);
    if (known !== undefined) return known;
    const digest = hash('sha256', JSON.stringify(wordsOf(part)), 'base64');
    digests.set(part, digest);
    return digest;
  }

  function markOf(message: ConversationMessage, known: MessageMark | undefined, since: number): MessageMark {
    if (known && digests.get(message) === known.digest) return known;
    const items = stepsOf(message);
    const steps = items.map((step, place) => {
      const digest = digestOf(step, withoutOutput);
      const mark = known?.steps[place];
      return mark?.digest === digest ? mark : { digest, since };
    });
    const stepDigests = steps.map((step) => step.digest);
    // One for all steps: it holds while the turn only says more.
    const itemsDigest = digestOf(items, () => stepDigests);
    const digest = digestOf(message, () => withItems(message, [itemsDigest]));
    return known?.digest === digest ? known : { digest, since, steps };
  }

  return function newsOf(conversation: AnyConversation | undefined, held: number): ConversationNews {
    if (!conversation || conversation.provider === 'tovra') return { whole: conversation ?? null };
    const { messages, ...head } = conversation;
    const known = followed.get(head.sessionId) ?? [];
    const next = ++newest;
    const marks = messages.map((message, place) => markOf(message, known[place], next));
    keep(head.sessionId, marks);
    const changed: ChangedMessage[] = [];
    marks.forEach(({ since, steps }, place) => {
      const message = messages[place];
      if (message && since > held) changed.push(changedMessage(place, message, steps, held));
    });

    return {
      head: { ...head, revision: marks.reduce((latest, { since }) => Math.max(latest, since), 0) },
      length: messages.length,
      changed,
    };
  };
}

function stepsOf(message: ConversationMessage): readonly TurnItem[] {
  return message.kind === 'agent' ? message.turn.items : [];
}

function withItems<Item>(message: ConversationMessage, items: Item[]) {
  return message.kind === 'agent' ? { ...message, turn: { ...message.turn, items } } : message;
}

function changedMessage(
  place: number,
  message: ConversationMessage,
  steps: readonly Mark[],
  held: number,
): ChangedMessage {
  const firstNew = steps.findIndex(({ since }) => since > held);
  const sameSteps = firstNew === -1 ? steps.length : firstNew;
  return [place, withItems(message, stepsOf(message).slice(sameSteps).map(withoutOutput)), sameSteps];
}

/** Most of a long thread is what its commands printed, which no page shows: of a step's content only changes cross. */
function withoutOutput(step: TurnItem): TurnItem {
  if (step.type !== 'tool' || !step.tool.content) return step;
  const { content, ...tool } = step.tool;
  const changes = content.filter(({ diff }) => diff);
  return { ...step, tool: changes.length > 0 ? { ...tool, content: changes } : tool };
}
