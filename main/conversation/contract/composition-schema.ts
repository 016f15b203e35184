/*
 * Checks a composition in stages: withoutNul copies the raw value, the strict record schema checks
 * its shape and the length of its lists, and brokenRules compares the parts and quotes with each
 * other. The copy has to come first, since a text of NUL characters alone becomes empty and then
 * fails its minimum length. Broken rules are reported together, each as an issue on the list it
 * concerns.
 */
import { z } from 'zod';
import { codePoints } from '../../base/values/text.ts';
import {
  type CompositionPart,
  type ContextPart,
  compositionWords,
  type MessageComposition,
} from '../message/composition.ts';
import { COMPOSITION_LIMITS } from './limits.ts';
import { attachmentId, identifier, uuid } from './value-schemas.ts';

/**
 * The form of the id depends on the type beside it, which a field's own schema can't see, hence
 * the refinement on the whole part. Its path puts the issue on the id.
 */
const ContextPartSchema = z
  .strictObject({
    kind: z.literal('context'),
    type: z.enum(['todo', 'session', 'file', 'attachment']),
    id: z.string(),
  })
  .refine(({ type, id }) => (type === 'attachment' ? attachmentId : uuid).safeParse(id).success, {
    path: ['id'],
    error: 'not an id of its type',
  });

/**
 * A text of blanks passes here; whether the composition says anything is decided over all parts in
 * brokenRules.
 */
export const CompositionPartSchema: z.ZodType<CompositionPart> = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('text'), text: z.string().min(1) }),
  z.strictObject({ kind: z.literal('mention'), sessionId: uuid }),
  ContextPartSchema,
]);

/**
 * These caps count entries as sent, repeated ones included: six mentions of one session use six of
 * the 64 parts, but count as one recipient later.
 */
const CompositionRecordSchema = z.strictObject({
  v: z.literal(1),
  parts: z.array(CompositionPartSchema).max(COMPOSITION_LIMITS.parts),
  quotes: z
    .array(
      z.strictObject({ sessionId: uuid, messageId: identifier(100), version: identifier(100).optional() }),
    )
    .max(COMPOSITION_LIMITS.quotes),
});

/** A composition as a page or the back end sends it. What passes holds no NUL characters. */
export const MessageCompositionSchema: z.ZodType<MessageComposition> = z.preprocess(
  withoutNul,
  CompositionRecordSchema.superRefine((composition, context) => {
    for (const { path, message } of brokenRules(composition)) {
      context.addIssue({ code: 'custom', path: [path], message });
    }
  }),
);

interface BrokenRule {
  path: 'parts' | 'quotes';
  message: string;
}

function brokenRules({ parts, quotes }: MessageComposition): BrokenRule[] {
  const context = parts.filter((part): part is ContextPart => part.kind === 'context');
  // A set of these ids is counted below, so lower case keeps two spellings of one id from making
  // two recipients.
  const recipients = parts.flatMap((part) => (part.kind === 'mention' ? part.sessionId.toLowerCase() : []));
  // Counts the given types together, so 'session' and 'file' share a single allowance of 20.
  const countOf = (...types: ContextPart['type'][]) =>
    context.filter(({ type }) => types.includes(type)).length;
  // The bound on words holds for all text parts together: two texts of 20000 code points break the
  // limit of 32000.
  const typed = parts.map((part) => (part.kind === 'text' ? part.text : '')).join('');
  const saysSomething =
    compositionWords({ parts }) !== '' || context.length + quotes.length + recipients.length > 0;

  // The first entry of each rule is what must hold. The key of a context includes its type, so one
  // id may stand as both session and file. The key of a quote leaves out the version, so two
  // versions of one message count as a repeat.
  const rules: [holds: boolean, path: BrokenRule['path'], message: string][] = [
    [
      new Set(recipients).size <= COMPOSITION_LIMITS.recipients,
      'parts',
      `at most ${COMPOSITION_LIMITS.recipients} recipients`,
    ],
    [!repeats(context.map(({ type, id }) => `${type} ${id.toLowerCase()}`)), 'parts', 'each context once'],
    [countOf('todo') <= COMPOSITION_LIMITS.todos, 'parts', `at most ${COMPOSITION_LIMITS.todos} to-dos`],
    [
      countOf('attachment') <= COMPOSITION_LIMITS.attachments,
      'parts',
      `at most ${COMPOSITION_LIMITS.attachments} files`,
    ],
    [
      countOf('session', 'file') <= COMPOSITION_LIMITS.sources,
      'parts',
      `at most ${COMPOSITION_LIMITS.sources} sources`,
    ],
    [!repeats(quotes.map((quote) => `${quote.sessionId} ${quote.messageId}`)), 'quotes', 'each quote once'],
    [
      codePoints(typed) <= COMPOSITION_LIMITS.textChars,
      'parts',
      `at most ${COMPOSITION_LIMITS.textChars} code points of words`,
    ],
    [saysSomething, 'parts', 'say something or add context'],
  ];
  return rules.flatMap(([holds, path, message]) => (holds ? [] : [{ path, message }]));
}

function repeats(keys: readonly string[]): boolean {
  return new Set(keys).size < keys.length;
}

/**
 * A copy without the NUL characters of its texts, at any depth. It walks a list of what is still to copy, so
 * that neither a deep nor a circular value can exhaust the stack.
 */
export function withoutNul(value: unknown): unknown {
  // Serves as memory and as work list: a Map's iteration also reaches entries added while it runs,
  // so objects found on the way get their turn.
  const copies = new Map<object, object>();
  const copyOf = (original: unknown): unknown => {
    if (typeof original === 'string') return original.replaceAll('\0', '');
    if (typeof original !== 'object' || original === null) return original;
    // An object met before gives back its first copy, so shared and circular references keep their
    // structure and the walk ends.
    const copy = copies.get(original) ?? (Array.isArray(original) ? [] : {});
    copies.set(original, copy);
    return copy;
  };
  const result = copyOf(value);
  for (const [original, copy] of copies) {
    // Only own enumerable entries are carried over, and keys keep their characters; just the
    // values are cleaned.
    for (const [key, entry] of Object.entries(original)) {
      // Plain assignment to a key named __proto__ would change the copy's prototype; defining the
      // property keeps it as ordinary data.
      Object.defineProperty(copy, key, {
        value: copyOf(entry),
        configurable: true,
        enumerable: true,
        writable: true,
      });
    }
  }
  return result;
}
