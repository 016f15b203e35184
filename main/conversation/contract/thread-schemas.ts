/**
 * Messages between conversations, and what a thread may wait for: the contract with the back end, which alone runs
 * these checks. The core reads the traces of such messages in stored events (`message-envelope.ts`).
 */
import { z } from 'zod';
import { codePoints } from '../../base/values/text.ts';
import { STATUSES } from '../events/agent-turn.ts';
import { MESSAGE_LIMITS, THREAD_LIMITS } from './limits.ts';
import { TodoSourceScopeSchema } from './proposal-schemas.ts';
import {
  boundedText,
  count,
  eventId,
  identifier,
  isoTime,
  MessageReplyToSchema,
  uuid,
  uuidV7,
} from './value-schemas.ts';

/**
 * Counted in UTF-16 units, from 1 to 100. Any name of that length passes, whether or not such a
 * provider exists.
 */
const provider = identifier(100);
const delivery = z.enum(['next', 'wake']);

export const NorivaMessageSchema = z.strictObject({
  messageId: uuidV7,
  author: z.literal('noriva'),
  conversationId: uuid,
  replyTo: MessageReplyToSchema.optional(),
  replyBasis: z.literal('notes').optional(),
  text: boundedText(MESSAGE_LIMITS.messageChars),
});

export const MessageReferenceSchema = z.strictObject({ messageId: uuidV7 });

/** What an agent posts to the product AI's chat: a message during its task, or the task's end. */
export const AgentMessageSchema = z
  .strictObject({
    messageId: uuidV7,
    conversationId: uuid,
    todoClaim: boundedText(100).optional(),
    taskId: boundedText(100),
    kind: z.enum(['message', 'end']),
    needsReply: z.boolean(),
    replyTo: MessageReplyToSchema.optional(),
    resolves: uuidV7.optional(),
    outcome: z.enum(['completed', 'failed', 'stopped']).optional(),
    sourceScope: TodoSourceScopeSchema.optional(),
    text: z.string().max(MESSAGE_LIMITS.endChars),
  })
  .refine(({ resolves, needsReply }) => resolves === undefined || !needsReply, 'what resolves needs no reply')
  .refine(({ kind, outcome, needsReply, text }) => {
    // An end may have an empty text, and its length is bounded by endChars alone. It must name an
    // outcome and can't ask for a reply.
    if (kind === 'end') return outcome !== undefined && !needsReply;
    // The object above allows endChars for both kinds, so the limit of a message has to be checked
    // here, where the kind is known.
    return outcome === undefined && text !== '' && codePoints(text) <= MESSAGE_LIMITS.messageChars;
  }, 'an end has an outcome, a message has words');

/**
 * Both shapes are strict, so an object with sessionId and new together matches neither. Arguments
 * name an existing thread by a bare UUID instead, as toThread shows.
 */
export const ThreadRecipientSchema = z.union([
  z.strictObject({ sessionId: uuid }),
  z.strictObject({ new: provider }),
]);

export const ThreadAuthorSchema = z.strictObject({ sessionId: uuid, provider });

/**
 * Spread into both branches of ThreadEnvelopeSchema, so a field added here is taken from every
 * kind of author.
 */
const envelope = {
  messageId: uuidV7,
  /** The conversation the message was written in. */
  source: uuid,
  to: z.array(ThreadRecipientSchema).min(1).max(THREAD_LIMITS.recipients),
  replyTo: MessageReplyToSchema.optional(),
  delivery,
  needsReply: z.boolean().optional(),
  /** The message that caused this one, and how far along the chain it stands. */
  cause: uuidV7,
  hop: count,
  todoClaim: boundedText(100).optional(),
};

/**
 * authorKind picks the branch. A thread must bring its author, while for 'user' or 'noriva' the
 * strict object refuses author as an unknown key.
 */
export const ThreadEnvelopeSchema = z.discriminatedUnion('authorKind', [
  z.strictObject({ authorKind: z.literal('thread'), author: ThreadAuthorSchema, ...envelope }),
  z.strictObject({ authorKind: z.enum(['user', 'noriva']), ...envelope }),
]);
export type ThreadEnvelope = z.infer<typeof ThreadEnvelopeSchema>;

const toThread = z.union([z.literal('origin'), uuid, z.strictObject({ new: provider })]);
/**
 * Adds 'noriva' to what toThread takes. That word is neither 'origin' nor a UUID, so a schema
 * built on toThread alone refuses it.
 */
const toAnyone = z.union([z.literal('noriva'), toThread]);

/**
 * Allows the longest text, replyChars, for any recipient. A shorter limit depends on several
 * fields together and is added by the caller as a refinement.
 */
function sendMessage<Recipient extends z.ZodType>(recipient: Recipient) {
  return z.strictObject({
    to: z.array(recipient).min(1).max(THREAD_LIMITS.recipients),
    text: boundedText(THREAD_LIMITS.replyChars),
    reply_to: uuidV7.optional(),
    needs_reply: z.boolean().optional(),
    delivery: delivery.optional(),
  });
}

interface Addressed {
  /**
   * Left unknown because entries may be strings or objects; the length rule just looks for two
   * fixed words among them.
   */
  to: unknown[];
  text: string;
  reply_to?: string;
}

/** Only an answer that stays among threads may be long. */
function isShortEnough({ to, text, reply_to }: Addressed): boolean {
  // One recipient outside is enough to lose the long limit: 3000 characters in reply to [id] pass,
  // but to [id, 'noriva'] they don't. A new thread, given as an object, counts as a thread.
  const staysAmongThreads = reply_to !== undefined && !to.includes('noriva') && !to.includes('origin');
  return staysAmongThreads || codePoints(text) <= THREAD_LIMITS.messageChars;
}

/**
 * Puts the error on text, although to and reply_to also decide whether the limit applies.
 */
const tooLong = { path: ['text'], error: `at most ${THREAD_LIMITS.messageChars} code points` };

/**
 * The id is added first, so the length rule is attached to the finished object.
 */
export const SendMessageSchema = sendMessage(toAnyone).extend({ id: uuidV7 }).refine(isShortEnough, tooLong);
export const SendMessageArgumentsSchema = sendMessage(toAnyone).refine(isShortEnough, tooLong);
/**
 * Has no length refinement, so a long text may go even to 'origin' and without reply_to.
 */
export const SendThreadMessageSchema = sendMessage(toThread);

const outcome = z.enum(['completed', 'completed_or_failed']).optional();

/**
 * The time needs Z or an offset, but 2026-13-40T25:00:00Z still passes, since the pattern checks
 * digits and not the calendar.
 */
const AtTimeSchema = z.strictObject({ at: isoTime });
/**
 * The kind decides which id is required, and an id that belongs to another kind is refused as an
 * unknown key.
 */
const AfterSchema = z.strictObject({
  after: z.discriminatedUnion('kind', [
    z.strictObject({
      kind: z.literal('thread_task'),
      sessionId: uuid,
      taskId: eventId.optional(),
      outcome,
    }),
    z.strictObject({ kind: z.literal('meeting_notes'), sessionId: uuid, outcome }),
    z.strictObject({ kind: z.literal('todo'), todoId: uuid, outcome }),
  ]),
});

/**
 * The interval is in whole seconds with both ends included: 60 and 86,400 pass, while 59, 86,401
 * and 60.5 don't.
 */
export const CheckConditionSchema = z.strictObject({
  check: z.strictObject({
    command: boundedText(THREAD_LIMITS.checkCommandChars),
    about: boundedText(THREAD_LIMITS.checkAboutChars),
    every: z.number().int().min(THREAD_LIMITS.checkEveryMinS).max(THREAD_LIMITS.checkEveryMaxS),
  }),
});

/**
 * Each member is strict and has a single key of its own, so a condition with both at and after
 * matches none of them.
 */
export const WaitConditionSchema = z.union([AtTimeSchema, AfterSchema, CheckConditionSchema]);

const wait = { note: boundedText(THREAD_LIMITS.noteChars), expires: isoTime.optional(), id: uuidV7 };

export const WaitRequestSchema = z.strictObject({ condition: WaitConditionSchema, ...wait });
/** For those who may not run a check. */
export const PlainWaitRequestSchema = z.strictObject({
  condition: z.union([AtTimeSchema, AfterSchema]),
  ...wait,
});
export const WaitCancellationSchema = z.strictObject({ wait_id: uuidV7 });

/**
 * The fields are independent and optional, so an empty filter is valid.
 */
export const ThreadFilterSchema = z.strictObject({
  parent: uuid.optional(),
  root: uuid.optional(),
  status: z.enum(STATUSES).optional(),
});

/**
 * Leaving out both before and after is valid too; view can be combined with either.
 */
export const ThreadHistoryPageSchema = z
  .strictObject({
    before: uuidV7.optional(),
    after: uuidV7.optional(),
    view: z.enum(['messages', 'result', 'changes']).optional(),
  })
  .refine(({ before, after }) => before === undefined || after === undefined, 'before or after, not both');
