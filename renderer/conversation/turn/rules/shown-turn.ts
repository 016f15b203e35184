/** A turn as screens hand it to the turn view, and what can be told of it without drawing it. */
import { instantOf } from '../../../../main/base/values/instants.ts';
import { type AgentTurn, isLive } from '../../../../main/conversation/events/agent-turn.ts';
import { OUTSIDE_FILES_ITEM, type TurnItem } from '../../../../main/conversation/events/turn-item.ts';
import { itemSteps, type ReplyStep, stepOf } from '../../../../main/conversation/steps/reply-step.ts';
import { formatWorkedFor } from '../../../kit/formats/time.ts';
import type { MarkedProvider } from '../../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../../kit/threads/agent-names.ts';
import { t } from '../../../kit/translator.ts';

/** An agent's turn, a turn of Tovra, or a reply of the product AI. Every `AgentTurn` is one. */
export interface ShownTurn extends Omit<AgentTurn, 'provider' | 'items'> {
  provider: MarkedProvider;
  items?: readonly TurnItem[];
  /** Ready rows, which take the place of the items. */
  steps?: readonly ReplyStep[];
  /** The name of the computer that asks. */
  requestWhere?: string;
  /** The agent is working in its own app. */
  inOwnApp?: boolean;
}

/** What stands among a turn's words. */
export type TurnEntry = ReplyStep | TurnItem;

export function isItem(entry: TurnEntry): entry is TurnItem {
  return 'type' in entry;
}

export function entryStep(entry: TurnEntry): ReplyStep | undefined {
  return isItem(entry) ? stepOf(entry) : entry;
}

/** Who does a turn's work, as its head says it. */
export const workName = providerNameOf;

export function turnSteps({ steps, items = [] }: Pick<ShownTurn, 'steps' | 'items'>): readonly ReplyStep[] {
  return steps ?? itemSteps(items);
}

/** Whether a turn was stopped before it did anything. */
export function neverBegan(turn: ShownTurn): boolean {
  return turn.startedAt === undefined && turnSteps(turn).length === 0;
}

/** Whether its steps stand among its words, and not in a list of their own. */
export function isInline({ provider, steps, items }: ShownTurn, remote: boolean): boolean {
  return !remote && provider !== 'tovra' && (steps !== undefined || items !== undefined);
}

/** Away from its conversation a turn shows its words only once no more will come. */
export function finalHere({ status, text }: Pick<ShownTurn, 'status' | 'text'>): boolean {
  return !isLive(status) && text.trim() !== '';
}

/** A file that has no place in the words follows them all. */
export function flowItemsOf({
  steps,
  items = [],
  undone,
}: Pick<ShownTurn, 'steps' | 'items' | 'undone'>): readonly TurnEntry[] {
  if (steps) return steps;
  return items.flatMap((item): TurnItem[] => {
    if (item.type !== 'output') return entryStep(item) ? [item] : [];
    if (undone) return [];
    return [item.replyAt ? item : { ...item, replyAt: Number.MAX_SAFE_INTEGER }];
  });
}

export function outsideFileCount(items: readonly TurnItem[] = []): number {
  const item = items.find(({ id }) => id === OUTSIDE_FILES_ITEM);
  return item?.type === 'notice' ? (item.notice.files?.length ?? 0) : 0;
}

/** The beginning of a finished turn's summary; the number of its steps follows. */
export function workedFor({ startedAt, finishedAt }: Pick<ShownTurn, 'startedAt' | 'finishedAt'>): string {
  const [start, end] = [instantOf(startedAt), instantOf(finishedAt)];
  if (start === undefined || end === undefined) return '';
  return t('agent.turn.worked-for', { time: formatWorkedFor(end - start) });
}
