/**
 * Work that the product AI proposes after a meeting, as it rides on to-dos and on cards in the chat. These
 * readers take what is stored and leave out what is damaged; what the back end accepts is a stricter matter
 * (`contract/proposal-schemas.ts`).
 */
import { UUID_V7 } from '../../base/values/ids.ts';
import {
  booleanOf,
  filledText,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
  textsOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';
import { type ConversationAgent, isConversationAgent } from '../threads/agent-providers.ts';
import { BRIEF_VERSIONS } from './hand-off-brief.ts';

export interface BriefLine {
  id: string;
  text: string;
  event_ids?: string[];
}

export interface BriefFact {
  id: string;
  text: string;
  event_id: string;
  speaker?: string;
  at_ms?: number;
}

/**
 * An empty list is valid and gives no block in the composed brief. A list that is missing or
 * damaged makes briefOf refuse the whole brief.
 */
export interface HandOffBrief {
  task: string;
  facts: BriefFact[];
  done_when: BriefLine[];
  needs_ok: BriefLine[];
  limits: BriefLine[];
}

export interface ProposalSession {
  session_id: string;
  anchor_event_id?: string;
  anchor_at_ms?: number;
}

export interface ProposalPlace {
  device_id: string;
  folder_id: string;
}

/** Who does the work: the product AI or an agent. */
export type Doer = 'noriva' | ConversationAgent;
/**
 * The array is both the runtime check in proposalOf and the source of the type, so a mode added
 * here is accepted by both at once. In a composed brief, "plan" adds the instruction to change
 * nothing yet.
 */
export const PROPOSAL_MODES = ['do', 'plan'] as const;
export type ProposalMode = (typeof PROPOSAL_MODES)[number];
export const JUDGED_DOERS = ['you', 'someone_else', 'together', 'unclear'] as const;
export type JudgedDoer = (typeof JUDGED_DOERS)[number];

/** The other fields of a stored proposal are passed on as they are. */
export interface TodoProposal extends StoredRecord {
  readonly v: number;
  readonly id: string;
  readonly title: string;
  readonly rev: number;
  /**
   * Any doer but "noriva" must come with a place in "where", which proposalOf enforces and this
   * type doesn't.
   */
  readonly by: Doer;
  readonly mode: ProposalMode;
  /** The computer and shared folder that an agent works in. */
  readonly where?: ProposalPlace;
  readonly brief: HandOffBrief;
  readonly source: {
    readonly sessions: ProposalSession[];
    readonly files?: string[];
    readonly sources_only?: boolean;
    readonly [field: string]: unknown;
  };
}

/** One start of a proposal. */
export interface TodoProposalRun extends StoredRecord {
  readonly proposal_id: string;
  readonly rev: number;
  readonly status: 'pending' | 'accepted';
}

export interface CardRow {
  proposal_id: string;
  item_id: string;
  /** A proposal from a decision, which has no to-do yet. */
  inline?: TodoProposal;
}

export interface SkippedEntry {
  title: string;
  doer: JudgedDoer;
  name?: string;
  reason: string;
}

/** One meeting on a card. */
export interface CardGroup {
  session_id: string;
  title: string;
  purpose?: string;
  started_at: string;
  others_need_you: number;
  /**
   * May be empty, but only if the stored list was empty too; see toGroup.
   */
  rows: CardRow[];
  skipped?: SkippedEntry[];
}

export interface TodoProposalCard {
  v: 1;
  groups: CardGroup[];
}

/**
 * Reads each known field by itself and gives undefined as soon as one that is required is missing
 * or damaged. A proposal is therefore either complete or absent, and composeBrief can rely on a
 * version that it has a format for.
 */
export function proposalOf(value: unknown): TodoProposal | undefined {
  const stored = recordOf(value);
  const v = numberOf(stored.v);
  const id = textOf(stored.id);
  const title = textOf(stored.title);
  const rev = numberOf(stored.rev);
  const by = doerOf(stored.by);
  const mode = oneOf(PROPOSAL_MODES, stored.mode);
  const where = placeOf(stored.where);
  const brief = briefOf(stored.brief);
  const source = sourceOf(stored.source);
  // The id, title and rev are compared with undefined and not tested for truth, since a rev of 0
  // is a valid value that a truth test would refuse.
  if (v === undefined || !BRIEF_VERSIONS.includes(v) || id === undefined || title === undefined)
    return undefined;
  if (rev === undefined || !by || !mode || !brief || !source || (by !== 'noriva' && !where)) return undefined;
  // The stored fields come first so that the checked values replace the raw ones. Fields unknown
  // here, such as "app", survive, while a damaged "where" on a proposal by "noriva" is overwritten
  // with undefined and then left out by present.
  return present<TodoProposal>({ ...stored, v, id, title, rev, by, mode, where, brief, source });
}

export function doerOf(value: unknown): Doer | undefined {
  return value === 'noriva' || isConversationAgent(value) ? value : undefined;
}

/** The id of a line that the user added to a brief. */
export function isAddedLineId(id: string): boolean {
  return id.startsWith('x-') && UUID_V7.test(id.slice(2));
}

/**
 * Both ids are needed: a computer without a folder counts as no place, which makes an agent's
 * proposal unreadable.
 */
function placeOf(value: unknown): ProposalPlace | undefined {
  const { device_id, folder_id } = recordOf(value);
  return typeof device_id === 'string' && typeof folder_id === 'string'
    ? { device_id, folder_id }
    : undefined;
}

/**
 * Returns just these five fields, so anything else stored in a brief is lost, unlike in the
 * proposal around it. The truth tests let empty lists through, because an empty array is truthy;
 * only the task has to hold text.
 */
function briefOf(value: unknown): HandOffBrief | undefined {
  const brief = recordOf(value);
  const task = filledText(brief.task);
  const facts = factsOf(brief.facts);
  const done_when = linesOf(brief.done_when);
  const needs_ok = linesOf(brief.needs_ok);
  const limits = linesOf(brief.limits);
  return task && facts && done_when && needs_ok && limits
    ? { task, facts, done_when, needs_ok, limits }
    : undefined;
}

/** The lines of a brief; none when a single one is damaged: a brief with a condition missing says something else. */
export function linesOf(value: unknown): BriefLine[] | undefined {
  return everyEntry(value, (entry) => {
    const { id, text, event_ids } = recordOf(entry);
    if (typeof id !== 'string' || typeof text !== 'string') return undefined;
    // An event_ids that is no array is left out and the line is kept; only a bad id or text counts
    // as damage.
    return present<BriefLine>({
      id,
      text,
      event_ids: Array.isArray(event_ids) ? textsOf(event_ids) : undefined,
    });
  });
}

/**
 * All or nothing, like linesOf, but an unusable speaker or time costs just that field. The fact
 * then stands in the brief with a shorter attribution or none.
 */
export function factsOf(value: unknown): BriefFact[] | undefined {
  return everyEntry(value, (entry) => {
    const { id, text, event_id, speaker, at_ms } = recordOf(entry);
    if (typeof id !== 'string' || typeof text !== 'string' || typeof event_id !== 'string') return undefined;
    return present<BriefFact>({ id, text, event_id, speaker: filledText(speaker), at_ms: numberOf(at_ms) });
  });
}

/**
 * Makes a list all or nothing: readAll leaves out entries for which "read" gives undefined, so a
 * shorter result means that one was damaged. Of two lines where the second has no text, one is
 * read, 1 differs from 2, and the list is undefined. "read" must therefore return undefined for
 * damage alone. An empty array passes as an empty list; a value that is no array doesn't.
 */
function everyEntry<Read>(value: unknown, read: (entry: unknown) => Read | undefined): Read[] | undefined {
  const entries = readAll(value, read);
  return Array.isArray(value) && entries.length === value.length ? entries : undefined;
}

/**
 * More lenient than the brief: a damaged session is dropped and the others stay, even if that
 * leaves none. Only a "sessions" that is no array voids the source. Other stored fields, such as
 * "kind", are passed on.
 */
function sourceOf(value: unknown): TodoProposal['source'] | undefined {
  const source = recordOf(value);
  if (!Array.isArray(source.sessions)) return undefined;
  return present<TodoProposal['source']>({
    ...source,
    sessions: readAll(source.sessions, toSession),
    files: Array.isArray(source.files) ? textsOf(source.files) : undefined,
    sources_only: booleanOf(source.sources_only),
  });
}

/**
 * Only the session id is required. An anchor time that is no number, such as "soon", is dropped
 * and the meeting stays, just without that moment.
 */
function toSession(value: unknown): ProposalSession | undefined {
  const { session_id, anchor_event_id, anchor_at_ms } = recordOf(value);
  if (typeof session_id !== 'string') return undefined;
  return present<ProposalSession>({
    session_id,
    anchor_event_id: filledText(anchor_event_id),
    anchor_at_ms: numberOf(anchor_at_ms),
  });
}

/**
 * The status decides too: one outside the two listed gives no run at all. The other stored fields
 * are kept, with the checked ones written over them.
 */
export function proposalRunOf(value: unknown): TodoProposalRun | undefined {
  const run = recordOf(value);
  const proposal_id = textOf(run.proposal_id);
  const rev = numberOf(run.rev);
  const status = oneOf(['pending', 'accepted'], run.status);
  return proposal_id === undefined || rev === undefined || !status
    ? undefined
    : { ...run, proposal_id, rev, status };
}

export function proposalCardOf(value: unknown): TodoProposalCard | undefined {
  const card = recordOf(value);
  // Another card version is treated like a card without groups, so both end as undefined. An
  // existing card thus has at least one group.
  const groups = card.v === 1 ? readAll(card.groups, toGroup) : [];
  return groups.length > 0 ? { v: 1, groups } : undefined;
}

/** A group whose rows are all damaged goes with them; one that never had rows stays. */
function toGroup(value: unknown): CardGroup | undefined {
  const { session_id, title, purpose, started_at, others_need_you, rows, skipped } = recordOf(value);
  if (typeof session_id !== 'string' || typeof title !== 'string' || typeof started_at !== 'string')
    return undefined;
  if (!Array.isArray(rows)) return undefined;
  const kept = readAll(rows, toRow);
  // Comparing with the stored length tells the two empty cases apart: one damaged row gives 0 kept
  // of 1 and the group goes, while no rows at all gives 0 of 0 and it stays.
  if (kept.length === 0 && rows.length > 0) return undefined;
  return present<CardGroup>({
    session_id,
    title,
    purpose: filledText(purpose),
    started_at,
    others_need_you: numberOf(others_need_you) ?? 0,
    rows: kept,
    skipped: unlessEmpty(skippedOf(skipped)),
  });
}

function toRow(value: unknown): CardRow | undefined {
  const { proposal_id, item_id, inline } = recordOf(value);
  if (typeof proposal_id !== 'string' || typeof item_id !== 'string') return undefined;
  // A row without an inline proposal is complete. Any other value, null included, has to pass
  // proposalOf, and if it fails the row goes too, since it would otherwise pass for one that has a
  // to-do.
  if (inline === undefined) return { proposal_id, item_id };
  const proposal = proposalOf(inline);
  return proposal && { proposal_id, item_id, inline: proposal };
}

/**
 * Entries are dropped one by one, without touching the group they belong to. When none are left,
 * toGroup omits the field.
 */
export function skippedOf(value: unknown): SkippedEntry[] {
  return readAll(value, (entry) => {
    const skipped = recordOf(entry);
    const title = textOf(skipped.title);
    const doer = oneOf(JUDGED_DOERS, skipped.doer);
    const reason = textOf(skipped.reason);
    if (title === undefined || !doer || reason === undefined) return undefined;
    return present<SkippedEntry>({ title, doer, name: filledText(skipped.name), reason });
  });
}
