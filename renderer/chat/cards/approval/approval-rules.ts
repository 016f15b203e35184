/** What a request for approval offers, what it sends, and when it reads as a mail. */
import { asItStands } from '../../../../main/base/values/text.ts';
import {
  type ApprovalCard,
  type ApprovalDecision,
  ASK_APPROVE_OPTION,
  ASK_DECLINE_OPTION,
  MAX_EDITED_TEXT,
} from '../../../../main/conversation/cards/ask-cards.ts';
import {
  type ActionValue,
  isKnownValue,
  type ReadableAction,
} from '../../../../main/conversation/cards/readable-action.ts';
import { viaOf } from './approval-words.ts';
import type { DecisionPhase } from './deciding.ts';

export interface TextValue {
  text: string;
  /** The user may change it. */
  editRef?: string;
}

/** What the user typed, by the reference of the text. */
export type Edits = ReadonlyMap<string, string>;
export type Slot = [name: string, value: ActionValue];

export interface Mail {
  action: ReadableAction;
  to: string;
  copies: { slot: string; names: string }[];
  subject?: TextValue;
  body?: TextValue;
  attachments: string[];
  via: string;
  editable: boolean;
  /** What the preview doesn't show, or not whole: nobody approves what they can't see. */
  rest: Slot[];
}

export function optionsOf({ ask: { options } }: ApprovalCard): string[] {
  const declinable = options.includes(ASK_APPROVE_OPTION) ? [ASK_DECLINE_OPTION] : [];
  return [...new Set([...options, ...declinable])];
}

export function decisionFor(selectedOption: string, edits: Edits): ApprovalDecision {
  const isEdited = selectedOption === ASK_APPROVE_OPTION && edits.size > 0;
  return isEdited ? { selectedOption, editedArgs: Object.fromEntries(edits) } : { selectedOption };
}

const NO_EDITS: Edits = new Map();

/**
 * Another device may have approved the texts as they were: what was only typed here went to nobody. A request that is
 * merely no longer active leaves its author their own words, to read and to copy.
 */
export function editsInForce(
  { status }: Pick<ApprovalCard, 'status'>,
  phase: DecisionPhase,
  edits: Edits,
): Edits {
  return status === 'answered' || phase === 'settled' ? NO_EDITS : edits;
}

export function textsInForce(
  recorded: ApprovalDecision | undefined,
  edits: Edits,
  held: ApprovalDecision | undefined,
): Edits {
  return new Map([
    ...Object.entries(recorded?.editedArgs ?? {}),
    ...edits,
    ...Object.entries(held?.editedArgs ?? {}),
  ]);
}

export function asText(value: ActionValue | undefined): TextValue | undefined {
  return value && isKnownValue(value) && value.kind === 'text' ? value : undefined;
}

/** None where every edit would be refused: the text is longer than one may be. */
export function editRefOf(value: TextValue | undefined): string | undefined {
  return value && value.text.length <= MAX_EDITED_TEXT ? value.editRef : undefined;
}

export function mailOf({ ask: { proposal, options } }: ApprovalCard): Mail | undefined {
  const [action, second] = proposal?.actions ?? [];
  if (!action || second || !options.includes(ASK_APPROVE_OPTION)) return undefined;
  const { slots, attributes } = action;
  if (!slots.to || !(slots.subject || slots.body)) return undefined;
  const values = [...Object.values(slots), ...attributes.map(({ value }) => value)];
  return {
    action,
    to: namesOf(slots.to) ?? '',
    copies: ['cc', 'bcc'].flatMap((slot) => (slots[slot] ? { slot, names: namesOf(slots[slot]) ?? '' } : [])),
    subject: asText(slots.subject),
    body: asText(slots.body),
    attachments: itemsOf(slots.attachments) ?? [],
    via: viaOf(action),
    editable: values.some((value) => editRefOf(asText(value))),
    rest: Object.entries(slots).filter((slot) => !isShownWhole(slot)),
  };
}

function isShownWhole([name, value]: Slot): boolean {
  switch (name) {
    case 'to':
    case 'cc':
    case 'bcc':
      return namesOf(value) !== undefined;
    case 'subject':
    case 'body':
      return asText(value) !== undefined;
    case 'attachments':
      return itemsOf(value) !== undefined;
    default:
      return false;
  }
}

function namesOf(value: ActionValue): string | undefined {
  return entriesOf(value)?.join(', ');
}

function itemsOf(value: ActionValue | undefined): string[] | undefined {
  if (!value || !isKnownValue(value)) return undefined;
  if (value.kind === 'list') return value.items.map(asItStands);
  return value.kind === 'text' ? [asItStands(value.text)] : undefined;
}

/** The entries of a list, people with their addresses, which no name can make read as others. */
export function entriesOf(value: ActionValue | undefined): string[] | undefined {
  if (!value || !isKnownValue(value) || value.kind !== 'people') return itemsOf(value);
  return value.people.map(({ name, address }) => asItStands(name ? `${name} <${address}>` : address));
}
