/*
 * Turns the action receipts stored with an event into the hand-offs that its row can show.
 * `handoffsOf` runs each receipt through `handoffOf` and adds what belongs to the event as a
 * whole: its id, read stamps and edit time. The brief inside a receipt is checked against a strict
 * schema and reshaped for display, with its source labels turned into chips. A receipt without a
 * conversation or a known provider gives no hand-off, whereas an unreadable brief only leaves
 * `brief` out.
 */
import { z } from 'zod';
import { t } from '../../../catalogs/app-language.ts';
import {
  filledText,
  listOf,
  present,
  readAll,
  recordOf,
  spokenText,
} from '../../base/values/stored-values.ts';
import { dotted } from '../../base/values/text.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import {
  type HandedSource,
  type HandedTodo,
  handedSourcesOf,
} from '../../conversation/message/handed-context.ts';
import { type ReadStamps, readStampsOf } from '../../conversation/message/message-envelope.ts';
import {
  type ConversationProvider,
  isConversationProvider,
} from '../../conversation/threads/agent-providers.ts';
import { metadataOf } from './event-facts.ts';

const AGENTS_TOOLKIT = 'quarro_agents';
const FACT_KINDS = ['memory', 'meeting', 'todo', 'app'] as const;
const REPORT_BACK_LEAD_IN = /^How to report back:\s*/;
/**
 * Matched word for word inside the stored instructions, so a different wording there leaves the
 * sentence in `reportBack` and makes `canAsk` false.
 */
const CONTEXT_TOOLS =
  "If you need something from the user's meetings, memory or To Dos, look it up with the noriva_search and noriva_get tools.";

/**
 * Rejects empty and blank strings but doesn't trim: " a " passes with its spaces.
 */
const words = z.string().regex(/\S/);
const line = z.object({ id: words, text: words });
/**
 * Limits may name only a memory as their source, or none, while each fact must have one. Any
 * `version` but 1 fails the whole brief.
 */
const StoredBrief = z.object({
  version: z.literal(1),
  goal: words,
  facts: z.array(line.extend({ source: z.object({ kind: z.enum(FACT_KINDS), label: words }) })),
  limits: z.array(line.extend({ source: z.object({ kind: z.literal('memory'), label: words }).optional() })),
  done: words.optional(),
  previous: z.object({ taskId: words, text: words, agent: words }).optional(),
  reportBack: words.optional(),
  shortened: z.boolean(),
});

/** Work that the product AI passed on to an agent during a reply. */
export interface Handoff {
  eventId: string;
  conversationId: string;
  provider: ConversationProvider;
  messageId?: string;
  /** Where it went, in words. */
  target?: string;
  text?: string;
  brief?: HandoffBrief;
  todo?: HandedTodo;
  sources?: HandedSource[];
  readBy?: ReadStamps;
  editedAt?: string;
}

/** What the agent was told. A chip names the source of a line. */
export interface HandoffBrief {
  goal: string;
  facts: { id: string; text: string; chip: string }[];
  limits: { id: string; text: string; chip?: string }[];
  done?: string;
  /** The earlier agent's work that it continues. */
  previous?: { agent: string; text: string };
  reportBack?: string;
  /** The agent may look things up with the product's tools. */
  canAsk: boolean;
  shortened: boolean;
}

export function handoffsOf(event: SessionEvent): Handoff[] {
  const metadata = metadataOf(event);
  // Receipts of one event share its id, stamps and edit time, so `eventId` alone doesn't tell two
  // hand-offs apart.
  return readAll(metadata.actionReceipts, handoffOf).map((handoff) =>
    present({
      eventId: event.id,
      readBy: readStampsOf(metadata),
      editedAt: filledText(metadata.editedAt),
      ...handoff,
    }),
  );
}

/** The hand-off that an action receipt records. */
export function handoffOf(value: unknown): Omit<Handoff, 'eventId' | 'readBy' | 'editedAt'> | undefined {
  const receipt = recordOf(value);
  if (receipt.toolkit !== AGENTS_TOOLKIT) return undefined;
  const details = listOf(receipt.details).map(recordOf);
  // The first detail with the name decides: if its value is unusable, a later duplicate isn't
  // tried.
  const detail = (name: string) => filledText(details.find(({ param }) => param === name)?.value);
  const conversationId = detail('conversation_id');
  const provider = detail('provider');
  if (!conversationId || !isConversationProvider(provider)) return undefined;
  const { target, description } = recordOf(receipt.slots);
  const carried = recordOf(receipt.handoffCarried);
  const todo = recordOf(carried.todo);
  const todoId = filledText(todo.id);
  // A to-do counts only with an id, since that identifies it; a missing title becomes an empty
  // string instead of dropping the to-do.
  return present({
    conversationId,
    provider,
    messageId: detail('message_id'),
    target: slotText(target),
    text: slotText(description),
    brief: parseHandoffBrief(receipt.handoffBrief),
    todo: todoId ? { id: todoId, title: filledText(todo.title) ?? '' } : undefined,
    sources: handedSourcesOf(carried.sources),
  });
}

function slotText(slot: unknown): string | undefined {
  const { kind, text } = recordOf(slot);
  return kind === 'text' ? spokenText(text) : undefined;
}

/** All or nothing: a brief with a line missing would misstate what the agent was told. */
export function parseHandoffBrief(value: unknown): HandoffBrief | undefined {
  // `safeParse` reports a mismatch instead of throwing, and `data` is then undefined.
  const stored = StoredBrief.safeParse(value).data;
  if (!stored) return undefined;
  const { goal, facts, limits, done, previous, shortened } = stored;
  const instructions = stored.reportBack?.replace(REPORT_BACK_LEAD_IN, '') ?? '';
  const at = instructions.indexOf(CONTEXT_TOOLS);
  // Cuts the lookup sentence out and keeps what stands on both sides. "How to report back: Send a
  // summary." followed by a space and that sentence loses its lead-in, gives `at` 16, and ends as
  // "Send a summary." with `canAsk` true. If the sentence stands alone, `at` is 0, which still
  // counts as found, and `reportBack` is left undefined.
  const reportBack =
    at < 0
      ? instructions
      : instructions.slice(0, at).trimEnd() + instructions.slice(at + CONTEXT_TOOLS.length);
  return present<HandoffBrief>({
    goal,
    facts: facts.map(({ id, text, source }) => ({ id, text, chip: chipOf(source) })),
    limits: limits.map(({ id, text, source }) => present({ id, text, chip: source?.label })),
    done,
    previous: previous && { agent: previous.agent, text: previous.text },
    reportBack: reportBack.trim() || undefined,
    canAsk: at >= 0,
    shortened,
  });
}

/** A meeting without a title is called "Meeting" by who wrote the brief. */
function chipOf({ kind, label }: { kind: string; label: string }): string {
  if (kind !== 'meeting') return label;
  // Compares with the stored English word, not the translated one. A meeting labelled "Budget"
  // passes on both the translated word and "Budget"; one labelled "Meeting" passes only the
  // translated word, so it isn't said twice.
  return dotted(t('notify.meeting'), label !== 'Meeting' && label);
}
