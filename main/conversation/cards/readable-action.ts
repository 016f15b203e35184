/**
 * A connector's tool call written for people: what an approval shows before the call, and a receipt after it.
 * Fields that this version doesn't know are passed on with it.
 */
import { z } from 'zod';
import { language } from '../../../catalogs/app-language.ts';
import { textOf } from '../../base/values/stored-values.ts';

export const TEMPLATE_SLOTS = {
  message: ['to', 'cc', 'bcc', 'subject', 'sendAt', 'replyTo', 'body', 'attachments'],
  record: ['container', 'target', 'title', 'description'],
  calendar: ['title', 'start', 'end', 'attendees', 'location', 'description'],
  share: ['target', 'grantees', 'permission'],
  delete: ['target'],
  passthrough: ['code'],
  generic: [],
} as const satisfies Record<string, readonly string[]>;

const KnownValue = z.discriminatedUnion('kind', [
  z.looseObject({
    kind: z.literal('text'),
    text: z.string(),
    /** The name of the argument that the user may edit. */
    editRef: z.string().optional().catch(undefined),
  }),
  z.looseObject({
    kind: z.literal('people'),
    people: z.array(z.looseObject({ address: z.string(), name: z.string().optional() })),
  }),
  z.looseObject({ kind: z.literal('list'), items: z.array(z.string()) }),
  z.looseObject({
    kind: z.literal('table'),
    columns: z.array(z.string()),
    rows: z.array(z.array(z.string())),
  }),
  z.looseObject({ kind: z.literal('code'), language: z.string(), text: z.string() }),
]);

const KNOWN_KINDS = KnownValue.options.flatMap(({ shape }) => [...shape.kind.values]);
const isKnownKind = (kind: string) => KNOWN_KINDS.some((known) => known === kind);

/** A value of a kind that came later is valid whatever it holds, and is shown as it is stored. */
const OtherValue = z.looseObject({
  kind: z.string().refine((kind) => !isKnownKind(kind)),
});

const ActionValueSchema = z.union([KnownValue, OtherValue]);
export type ActionValue = z.infer<typeof ActionValueSchema>;

export function isKnownValue(value: ActionValue): value is z.infer<typeof KnownValue> {
  return isKnownKind(value.kind);
}

/** Texts by language tag; the English one is always there. */
const Localized = z.looseObject({ 'en-US': z.string() });
export type LocalizedText = z.infer<typeof Localized>;

export function localize(label: LocalizedText): string {
  return textOf(label[language]) ?? label['en-US'];
}

const ReadableActionSchema = z
  .looseObject({
    slug: z.string(),
    toolkit: z.string(),
    verb: z.string(),
    template: z.enum(['message', 'record', 'calendar', 'share', 'delete', 'passthrough', 'generic']),
    toolkitName: z.string().optional(),
    /** The account the call acts as. */
    account: z.string().optional(),
    title: Localized.optional(),
    toolkitTitle: Localized.optional(),
    slots: z.record(z.string(), ActionValueSchema),
    attributes: z.array(z.looseObject({ param: z.string(), label: Localized, value: ActionValueSchema })),
    details: z.array(z.looseObject({ param: z.string(), value: z.string() })),
    warnings: z.array(z.string()),
  })
  .refine(({ template, slots }) => {
    const known: readonly string[] = TEMPLATE_SLOTS[template];
    return Object.keys(slots).every((slot) => known.includes(slot));
  });
export type ReadableAction = z.infer<typeof ReadableActionSchema>;

const ApprovalProposalSchema = z.looseObject({
  version: z.literal(1),
  intent: z.string().optional(),
  actions: z.array(ReadableActionSchema).min(1),
});
export type ApprovalProposal = z.infer<typeof ApprovalProposalSchema>;

/** A single action that doesn't read makes the whole proposal unreadable: nobody approves half of it. */
export function approvalProposal(value: unknown): ApprovalProposal | undefined {
  return ApprovalProposalSchema.safeParse(value).data;
}

export function readableAction(value: unknown): ReadableAction | undefined {
  return ReadableActionSchema.safeParse(value).data;
}
