/**
 * The records of to-do proposals, closed and with rules across their fields: the contract with the back end, which
 * alone runs these checks, as its stand-in does. The core reads stored ones with the lenient readers of `proposals.ts`.
 */
import { z } from 'zod';
import { UUID_IN_ANY_CASE, UUID_V7 } from '../../base/values/ids.ts';
import { codePoints, normalizeLine } from '../../base/values/text.ts';
import { composeBrief } from '../proposals/hand-off-brief.ts';
import { type Doer, doerOf, isAddedLineId, JUDGED_DOERS, PROPOSAL_MODES } from '../proposals/proposals.ts';
import { PROPOSAL_LIMITS } from './limits.ts';
import { boundedText, count, eventId, isoTime, moment, rawText, uuid, uuidV7 } from './value-schemas.ts';

const OWNER_CLUES = [
  'said_by_you',
  'named_you',
  'you_took_it',
  'your_role',
  'your_project',
  'set_by_you',
] as const;
const BASES = ['named', 'memory', 'recommendation', 'only_ready', 'picked'] as const;
const NOT_KEPT = [
  'not_a_candidate',
  'not_yours',
  'duplicate_ref',
  'unknown_moment',
  'no_to_do_row',
  'bad_app',
  'bad_mode',
  'unknown_place',
  'agent_not_ready',
  'plan_not_offered',
  'no_done_when',
  'same_as_running',
  'invalid',
  'no_purpose',
  'over_cap',
] as const;

/**
 * Accepts whatever doerOf can read and passes the value on unchanged, so the list of doers is kept
 * in one place.
 */
const doer = z.custom<Doer>((value) => doerOf(value) !== undefined);
const mode = z.enum(PROPOSAL_MODES);
const via = z.enum(['tap', 'voice']);
const judgedDoer = z.enum(JUDGED_DOERS);
/**
 * The cap equals the number of clues above, so a new clue calls for a look at the limit too. A
 * clue given twice isn't refused.
 */
const ownerClues = z.array(z.enum(OWNER_CLUES)).max(PROPOSAL_LIMITS.ownerClues);
const ownerWhy = boundedText(PROPOSAL_LIMITS.ownerWhyChars);
const title = boundedText(PROPOSAL_LIMITS.titleChars);
const place = z.strictObject({ device_id: boundedText(100), folder_id: boundedText(200) });

/**
 * Compares a text with its normalized form and refuses any difference. It never rewrites the text,
 * so the sender has to normalize first: 'Two  blanks' fails.
 */
function normalizedText(most: number) {
  return boundedText(most).refine((text) => normalizeLine(text) === text, 'not normalized');
}

/**
 * The letter ties a numbered id to its list: with 'f', f1 and f10 pass, while f0, f01 and d1
 * don't. Ids of added lines have a form of their own and pass in any list.
 */
function lineId(letter: 'f' | 'd' | 'n' | 'l') {
  const own = new RegExp(`^${letter}[1-9]\\d*$`);
  return z.string().refine((id) => own.test(id) || isAddedLineId(id), 'not a line id');
}

/**
 * A fact must name the event it comes from, whereas the other lines of a brief may go without.
 */
export const FactSchema = z.strictObject({
  id: lineId('f'),
  text: normalizedText(PROPOSAL_LIMITS.factChars),
  event_id: eventId,
  speaker: boundedText(120).optional(),
  at_ms: moment.optional(),
});

/**
 * Returns the bare array schema, so that a caller can still chain a minimum, as done_when does.
 */
function briefLines(letter: 'd' | 'n' | 'l', most: number) {
  const line = z.strictObject({
    id: lineId(letter),
    text: normalizedText(PROPOSAL_LIMITS.lineChars),
    event_ids: z.array(eventId).min(1).max(PROPOSAL_LIMITS.lineEventIds).optional(),
  });
  return z.array(line).max(most);
}

export const BriefSchema = z
  .strictObject({
    task: normalizedText(PROPOSAL_LIMITS.taskChars),
    facts: z.array(FactSchema).max(PROPOSAL_LIMITS.facts),
    done_when: briefLines('d', PROPOSAL_LIMITS.doneWhen).min(PROPOSAL_LIMITS.doneWhenMin),
    needs_ok: briefLines('n', PROPOSAL_LIMITS.needsOk),
    limits: briefLines('l', PROPOSAL_LIMITS.limits),
  })
  .refine(({ facts, done_when, needs_ok, limits }) => {
    // The ids are compared across all four lists. Numbered ids can't clash between lists because
    // of their letters, but the id of an added line could stand in two.
    const ids = [...facts, ...done_when, ...needs_ok, ...limits].map(({ id }) => id);
    return isEachOnce(ids);
  }, 'each line id once');

/**
 * An empty list passes; where at least one entry is needed, the array's own minimum has to say so.
 */
function isEachOnce(keys: readonly string[]): boolean {
  return new Set(keys).size === keys.length;
}

/**
 * At least one session is required, while files may be missing or empty.
 */
export const SourceSchema = z.strictObject({
  kind: z.enum(['todo', 'decision', 'request']),
  sessions: z
    .array(
      z.strictObject({
        session_id: uuid,
        anchor_event_id: eventId.optional(),
        anchor_at_ms: moment.optional(),
      }),
    )
    .min(1),
  files: z.array(uuid).optional(),
  sources_only: z.boolean().optional(),
});

/**
 * Both lists must be present, but unlike the sessions of a source, either may be empty.
 */
export const TodoSourceScopeSchema = z.strictObject({ sessions: z.array(uuid), files: z.array(uuid) });

/** An action in a connected app that follows an agent's work. */
export const FinishSchema = z.strictObject({
  app: boundedText(100),
  action: boundedText(200),
  account_id: boundedText(200),
  target: z.record(z.string(), z.unknown()),
  fill_from_result: z.array(boundedText(100)),
});

/** What the choice of the doer rests on: a memory, or an event in which the user named the doer. */
export const BasisRefSchema = z.union([
  z.strictObject({ memory_id: z.string().regex(/^[0-9a-f]{8}$/) }),
  z.strictObject({ event_id: eventId }),
]);

/**
 * The fields are checked one by one first; the rules below then compare them with each other. Most
 * of those rules turn on whether the work goes to an agent or to 'noriva'.
 */
export const TodoProposalSchema = z
  .strictObject({
    v: z.literal(1),
    id: uuidV7,
    run_id: uuidV7,
    source: SourceSchema,
    owner: z.strictObject({ doer: z.literal('you'), clues: ownerClues, why: ownerWhy }),
    by: doer,
    mode,
    where: place.optional(),
    delivery: z.enum(['here', 'local']).optional(),
    finish: FinishSchema.optional(),
    app: boundedText(100).optional(),
    title,
    basis: z.enum(BASES).optional(),
    basis_ref: BasisRefSchema.optional(),
    brief: BriefSchema,
    rev: count,
    created_at: isoTime,
    edited_at: isoTime.optional(),
    dismissed_at: isoTime.optional(),
    started_at: isoTime.optional(),
    started_via: via.optional(),
    started_session_id: uuid.optional(),
  })
  .superRefine((proposal, context) => {
    // Any doer other than 'noriva' counts as an agent, so a doer added to doerOf falls under the
    // agent rules.
    const isAgent = proposal.by !== 'noriva';
    // The length that counts is that of the composed brief, not the sum of its fields, so lines
    // that each fit can still be too long together. A brief that can't be composed breaks the same
    // rule.
    const composed = composeBrief(proposal);
    // The empty default lets the 'in' checks below run without a reference: with neither a basis
    // nor a reference, both comparisons hold.
    const { basis, basis_ref: reference = {} } = proposal;
    // The equalities work both ways: an agent without a place is refused, and so is a place
    // without an agent. Likewise 'picked' with an event_id fails, since the key is there but the
    // basis isn't 'named', and 'named' without a reference fails too.
    const rules: [holds: boolean, field: string, message: string][] = [
      [isAgent === (proposal.where !== undefined), 'where', 'a place for an agent, and only for one'],
      [!isAgent || proposal.app === undefined, 'app', 'an app only for Noriva'],
      [isAgent || proposal.mode !== 'plan', 'mode', 'only an agent plans first'],
      [isAgent || proposal.finish === undefined, 'finish', 'a finish only after an agent'],
      [
        'memory_id' in reference === (basis === 'memory') && 'event_id' in reference === (basis === 'named'),
        'basis_ref',
        'the reference of its basis',
      ],
      [
        composed.ok && codePoints(composed.text) <= PROPOSAL_LIMITS.briefChars,
        'brief',
        `at most ${PROPOSAL_LIMITS.briefChars} code points of brief`,
      ],
    ];
    // Goes through all rules without stopping, so several contradictions are reported at once,
    // each on its own field.
    for (const [holds, field, message] of rules) {
      if (!holds) context.addIssue({ code: 'custom', path: [field], message });
    }
  });

/**
 * The result reference is optional here, even while pending; FinishClaimSchema asks for it in that
 * state.
 */
const RunFinishSchema = z.strictObject({
  status: z.enum(['pending', 'done', 'failed', 'unknown']),
  result_ref: z
    .strictObject({ output_id: boundedText(100), sha256: z.string().regex(/^[0-9a-f]{64}$/) })
    .optional(),
  result_id: boundedText(200).optional(),
});

/**
 * The revision is stored beside the proposal's id, so a run points to the proposal as it stood at
 * one rev.
 */
export const TodoProposalRunSchema = z.strictObject({
  proposal_id: uuidV7,
  rev: count,
  claim_generation: boundedText(100),
  delegation_id: uuidV7,
  via,
  status: z.enum(['pending', 'accepted']),
  source_scope: TodoSourceScopeSchema.optional(),
  finish: RunFinishSchema.optional(),
});

/**
 * A row may carry its proposal or just name it. A carried one must have the id that the row names,
 * and the row's item id must then be a version 7 UUID; without it any id that passes uuid will do.
 */
export const CardRowSchema = z
  .strictObject({ proposal_id: uuidV7, item_id: uuid, inline: TodoProposalSchema.optional() })
  .refine(({ inline, proposal_id }) => !inline || inline.id === proposal_id, 'the inline proposal of the row')
  .refine(({ inline, item_id }) => !inline || UUID_V7.test(item_id), 'an id minted for the row');

export const CardSkippedSchema = z.strictObject({
  title,
  doer: judgedDoer,
  name: boundedText(100).optional(),
  reason: boundedText(PROPOSAL_LIMITS.skippedReasonChars),
});

/**
 * A group may have no rows, and then needs no purpose. If skipped is given it must hold an entry,
 * so a group that skipped nothing leaves the field out.
 */
export const CardGroupSchema = z
  .strictObject({
    session_id: uuid,
    title: boundedText(500),
    purpose: boundedText(200).optional(),
    started_at: isoTime,
    others_need_you: count,
    rows: z.array(CardRowSchema).max(PROPOSAL_LIMITS.rowsPerSession),
    skipped: z.array(CardSkippedSchema).min(1).max(PROPOSAL_LIMITS.reviewEntries).optional(),
  })
  .refine(({ rows, purpose }) => rows.length === 0 || purpose !== undefined, 'a purpose for its rows');

/**
 * The cap of 6 holds over all groups, on top of the 4 of each group: 4 + 2 rows pass, 4 + 4 don't.
 */
export const TodoProposalCardSchema = z
  .strictObject({ v: z.literal(1), groups: z.array(CardGroupSchema).min(1) })
  .refine(
    ({ groups }) => groups.flatMap(({ rows }) => rows).length <= PROPOSAL_LIMITS.rowsPerCard,
    `at most ${PROPOSAL_LIMITS.rowsPerCard} rows`,
  );

export const CardPostingSchema = z.strictObject({
  request_id: uuidV7,
  card_event_id: uuidV7.optional(),
  posted_at: isoTime,
});

/** What the proposal job came to for one meeting. */
export const ProposalJobOutcomeSchema = z.discriminatedUnion('outcome', [
  z.strictObject({
    outcome: z.literal('rows'),
    v: z.literal(1),
    group: CardGroupSchema.refine(
      ({ rows, skipped }) => rows.length > 0 && skipped === undefined,
      'rows, and nothing skipped',
    ),
  }),
  z.strictObject({
    outcome: z.literal('empty'),
    v: z.literal(1),
    reason: z.enum(['no_candidates', 'none_kept', 'not_ready']),
  }),
]);

/** One candidate or decision that the job judged. */
export const ProposalReviewEntrySchema = z
  .strictObject({
    ref: z.string().regex(/^(?:todo|moment):[A-Za-z0-9._:-]{1,90}$/),
    title: title.optional(),
    doer: judgedDoer,
    clues: ownerClues,
    why: ownerWhy,
    kept: z.boolean(),
    row: z.strictObject({ title, by: doer, mode }).optional(),
    not_kept: z.enum(NOT_KEPT).optional(),
  })
  .refine(({ kept, row }) => kept === (row !== undefined), 'a row exactly when kept')
  .refine(({ kept, doer: judged }) => !kept || judged === 'you', 'only your own is kept')
  .refine(({ kept, not_kept }) => !kept || not_kept === undefined, 'no refusal of what is kept')
  .refine(({ row }) => row?.by !== 'noriva' || row.mode !== 'plan', 'only an agent plans first')
  .refine(({ ref, title: named }) => !ref.startsWith('todo:') || named !== undefined, 'a title for a to-do');

/**
 * The entries can number up to 20, of which 4 may be kept, matching the rows that one group can
 * hold. Entries are told apart by ref alone, so two with different titles but one ref are refused.
 */
export const ProposalReviewSchema = z
  .strictObject({
    v: z.literal(1),
    title: boundedText(500),
    purpose: boundedText(200).optional(),
    entries: z.array(ProposalReviewEntrySchema).max(PROPOSAL_LIMITS.reviewEntries),
  })
  .refine(({ entries }) => isEachOnce(entries.map(({ ref }) => ref)), 'each entry once')
  .refine(
    ({ entries }) => entries.filter(({ kept }) => kept).length <= PROPOSAL_LIMITS.rowsPerSession,
    `at most ${PROPOSAL_LIMITS.rowsPerSession} kept`,
  );

export const TokenReservationSchema = z.strictObject({
  meter: z.literal('tokens'),
  reservationId: boundedText(200),
  budgetMicros: count,
  validUntil: isoTime,
  priceVersion: boundedText(100),
});

/**
 * The reservation id and price version have the same bounds as in TokenReservationSchema. Whether
 * they match a reservation, or the cost its budget, isn't compared here.
 */
export const UsageReceiptSchema = z.strictObject({
  reservationId: boundedText(200),
  priceVersion: boundedText(100),
  costMicros: count,
  complete: z.boolean(),
});

export const ProposalJobResultSchema = z
  .strictObject({
    usage: UsageReceiptSchema.optional(),
    proposals: ProposalJobOutcomeSchema,
    review: ProposalReviewSchema,
  })
  .refine(({ proposals, review: { entries } }) => {
    // Ties the outcome to the review by number only; which proposal belongs to which entry isn't
    // compared.
    const kept = entries.filter((entry) => entry.kept).length;
    // A group in this outcome has at least one row, so a review that kept nothing can't go with
    // it.
    if (proposals.outcome === 'rows') return proposals.group.rows.length === kept;
    // Without rows nothing may be kept. Judged entries are allowed only with 'none_kept';
    // 'no_candidates' and 'not_ready' need an empty review.
    return kept === 0 && (proposals.reason === 'none_kept' || entries.length === 0);
  }, 'the rows of its review');

/** A change by the user. Its texts are raw: whoever applies it normalizes them and holds them to the brief's bounds. */
export const ProposalEditSchema = z.strictObject({
  by: doer.optional(),
  where: place.optional(),
  app: boundedText(100).nullable().optional(),
  mode: mode.optional(),
  task: rawText(4 * PROPOSAL_LIMITS.taskChars).optional(),
  setLine: z.strictObject({ id: boundedText(100), text: rawText(4 * PROPOSAL_LIMITS.lineChars) }).optional(),
  removeLines: z.array(boundedText(100)).max(20).optional(),
  addLine: z
    .strictObject({
      list: z.enum(['done_when', 'needs_ok', 'limits']),
      id: boundedText(100),
      text: rawText(4 * PROPOSAL_LIMITS.lineChars),
    })
    .optional(),
});

/**
 * The start by voice uses this shape without edits; the other start builds on it and allows up to
 * 50.
 */
const startedRevision = { proposalId: uuidV7, rev: count };
const editedRevision = { ...startedRevision, edits: z.array(ProposalEditSchema).max(50).optional() };

/**
 * Both members are strict, so a row names either its card event or its item. With both ids, each
 * member refuses the other's key.
 */
export const StartProposalsRowSchema = z.union([
  z.strictObject({ cardEventId: uuid, ...editedRevision }),
  z.strictObject({ itemId: uuid, ...editedRevision }),
]);

/**
 * Takes the row schema as a parameter, so both kinds of start share the bounds of 1 to 6 rows. The
 * revision isn't part of the key: one proposal at rev 0 and rev 1 is still a repeat.
 */
function startRows<Row extends z.ZodType<{ proposalId: string }>>(row: Row) {
  return z
    .array(row)
    .min(1)
    .max(PROPOSAL_LIMITS.rowsPerStart)
    .refine((rows) => isEachOnce(rows.map(({ proposalId }) => proposalId)), 'each proposal once');
}

export const StartProposalsSchema = z.strictObject({
  rows: startRows(StartProposalsRowSchema),
  via,
  thread: z.literal('direct').optional(),
});

/**
 * Unlike StartProposalsSchema it names the user in the body, takes 'voice' alone, and its strict
 * rows refuse edits.
 */
export const VoiceStartSchema = z.strictObject({
  userId: boundedText(200),
  rows: startRows(
    z.union([
      z.strictObject({ cardEventId: uuid, ...startedRevision }),
      z.strictObject({ itemId: uuid, ...startedRevision }),
    ]),
  ),
  via: z.literal('voice'),
});

/**
 * A pending finish must say which result it will work from. In the other three states the
 * reference may be missing.
 */
export const FinishClaimSchema = z
  .strictObject({
    userId: boundedText(200),
    itemId: uuid,
    claimGeneration: boundedText(100),
    finish: RunFinishSchema,
  })
  .refine(
    ({ finish }) => finish.status !== 'pending' || finish.result_ref !== undefined,
    'a result to finish',
  );

/** Open: the back end adds fields of its own. */
export const ClaimStateSchema = z.looseObject({
  userId: z.string().min(1),
  sessionId: z.string().regex(UUID_IN_ANY_CASE),
  claimGeneration: z.string().min(1),
  state: z.enum(['working', 'waiting', 'declined', 'released']),
  agent: z
    .string()
    .regex(/^(?:claude|codex|acp:.{1,100})$/)
    .nullable()
    .optional(),
  waitingOn: z.enum(['user', 'noriva', 'computer', 'quota']).optional(),
});
