/** The cards under a reply that say what the product AI did in other applications, or failed to do. */

import { t } from '../../../catalogs/app-language.ts';
import {
  entryOf,
  filledText,
  listOf,
  present,
  recordOf,
  spokenText,
} from '../../base/values/stored-values.ts';
import { asItStands } from '../../base/values/text.ts';
import {
  type ActionValue,
  isKnownValue,
  localize,
  type ReadableAction,
  readableAction,
} from '../../conversation/cards/readable-action.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import { metadataOf } from './event-facts.ts';
import { handoffOf } from './handoff.ts';
import type { ReceiptCard } from './transcript-turn.ts';

/** More receipts of one action than this are counted on one card. */
const GROUP_OVER = 3;
/**
 * Applied after empty slots are dropped, and not to to-dos, which show all their rows.
 */
const MOST_ROWS = 2;
const TODOS_TOOLKIT = 'quarro_todos';

/** Messages go out in one way, whatever the application calls it. */
const VERBS = {
  send: 'send',
  reply: 'send',
  forward: 'send',
  post: 'send',
  create: 'create',
  schedule: 'schedule',
  update: 'update',
  delete: 'delete',
  share: 'share',
  run: 'run',
} as const;

/** The slots of each template that are worth a row. */
const KEY_SLOTS = {
  message: ['to', 'subject'],
  record: ['title', 'container', 'target'],
  calendar: ['title', 'start'],
  share: ['target', 'grantees'],
  delete: ['target'],
  passthrough: [],
  generic: [],
} as const satisfies Record<ReadableAction['template'], readonly string[]>;

/**
 * A stored action that could be read, with the id its card will carry.
 */
interface Receipt {
  id: string;
  action: ReadableAction;
}

/** Of one run. */
export function actionReceipts(events: readonly SessionEvent[]): ReceiptCard[] {
  // Failures come first and skip the grouping, so each keeps its own error text.
  return [...events.flatMap(failuresOf), ...cards(events.flatMap(receiptsOf))];
}

function receiptsOf(event: SessionEvent): Receipt[] {
  // The position is counted in the stored list before anything is skipped, so an unreadable entry
  // does not shift the ids of those after it.
  return listOf(metadataOf(event).actionReceipts).flatMap((stored, position) => {
    const action = handoffOf(stored) ? undefined : readableAction(stored);
    return action ? { id: `${event.id}:${position}`, action } : [];
  });
}

function failuresOf(event: SessionEvent): ReceiptCard[] {
  return listOf(metadataOf(event).actionFailures).flatMap((stored, position) => {
    const action = readableAction(stored);
    const error = filledText(recordOf(stored).error);
    // A failure card needs both the action and an error text; an entry lacking either is dropped.
    if (!action || !error) return [];
    return {
      id: `${event.id}:failed:${position}`,
      header: t('chat.receipt.failed', { app: appOf(action) }),
      rows: [],
      error,
    };
  });
}

/**
 * Groups by slug over the whole run. The map keeps insertion order, so slugs A, B, A come out as
 * A, A, B: a later receipt moves up to the first of its kind.
 */
function cards(receipts: readonly Receipt[]): ReceiptCard[] {
  const groups = new Map<string, [Receipt, ...Receipt[]]>();
  for (const receipt of receipts) {
    const group = groups.get(receipt.action.slug);
    if (group) group.push(receipt);
    else groups.set(receipt.action.slug, [receipt]);
  }
  return [...groups.values()].flatMap((group) => {
    const [{ id, action }] = group;
    // Three receipts of one slug stay three cards, while four become one card ending in "· 4",
    // without rows, under the first one's id. To-dos are listed singly however many there are.
    if (group.length <= GROUP_OVER || action.toolkit === TODOS_TOOLKIT) return group.map(cardOf);
    return { id, header: `${headerOf(action)} · ${group.length}`, rows: [] };
  });
}

function cardOf({ id, action }: Receipt): ReceiptCard {
  const rows = rowsOf(action);
  return present({
    id,
    header: headerOf(action),
    rows,
    summary: rows.length === 0 ? titleOf(action) : undefined,
  });
}

function headerOf(action: ReadableAction): string {
  // A verb without an entry in VERBS gets the "done" wording.
  return t(`chat.receipt.${entryOf(VERBS, action.verb) ?? 'done'}`, { app: appOf(action) });
}

function appOf({ toolkitTitle, toolkitName, toolkit }: ReadableAction): string {
  return spokenText(toolkitTitle && localize(toolkitTitle)) ?? spokenText(toolkitName) ?? toolkit;
}

function titleOf({ title, slug }: ReadableAction): string {
  // The first piece of a slug is left out when others follow: "APP_SEND_NOTE" reads "Send note",
  // while "SEARCH" reads "Search". A slug of underscores alone leaves no words and is shown as it
  // is.
  const pieces = slug.split('_').filter(Boolean);
  const words = (pieces.length > 1 ? pieces.slice(1) : pieces).join(' ').toLowerCase();
  return spokenText(title && localize(title)) ?? (words.charAt(0).toUpperCase() + words.slice(1) || slug);
}

function rowsOf({ toolkit, template, slots, attributes }: ReadableAction): ReceiptCard['rows'] {
  // Missing values fall out before the cut, so a record without a title still fills both rows,
  // with its container and target.
  if (toolkit !== TODOS_TOOLKIT)
    return KEY_SLOTS[template]
      .flatMap((slot) => rowOf(t(`proposals.approval.slot.${slot}`), slots[slot]))
      .slice(0, MOST_ROWS);
  // The target stands in only when the title slot is absent, not when it is there but blank.
  return [
    ...rowOf(t('proposals.approval.slot.title'), slots.title ?? slots.target),
    ...rowOf(t('todos.note'), slots.description),
    ...attributes.flatMap(({ label, param, value }) => rowOf(spokenText(localize(label)) ?? param, value)),
  ];
}

function rowOf(label: string, value: ActionValue | undefined): ReceiptCard['rows'] {
  // An empty list or people without name and address give an empty string, which makes no row,
  // just like undefined.
  const text = summary(value);
  return text ? [{ label, text: asItStands(text) }] : [];
}

function summary(value: ActionValue | undefined): string | undefined {
  if (!value || !isKnownValue(value)) return undefined;
  if (value.kind === 'text') return spokenText(value.text);
  if (value.kind === 'list') return value.items.join(', ');
  // Other known kinds have no text form here, so their rows are left out.
  if (value.kind !== 'people') return undefined;
  // Someone with only a name or only an address is shown by that; someone with neither is filtered
  // out, so no stray comma remains.
  return value.people
    .map(({ name, address }) => (name && address ? `${name} <${address}>` : name || address))
    .filter(Boolean)
    .join(', ');
}
