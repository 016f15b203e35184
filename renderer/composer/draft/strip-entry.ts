/** The list of what one draft carries and asks about, and what fits into it. */
import type { ReferenceKind } from '../../../main/conversation/message/item-reference.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import {
  type CarriedItem,
  carriedForms,
  type HeldRef,
  heldRefOf,
  isUpload,
  pickedId,
  sameThing,
  stripOf,
} from './carried-item.ts';
import { MOST } from './message-limits.ts';

export interface PickEntry {
  id: string;
  kind: 'pick';
  target: AskItem;
}

export type StripItem = CarriedItem | PickEntry;

/** Replaced on every change and never changed in place, so readers compare its lists by identity. */
export interface StripEntry {
  all: readonly StripItem[];
  strip: readonly CarriedItem[];
  picks: readonly AskItem[];
  held: readonly HeldRef[];
}

export function stripEntryOf(all: readonly StripItem[]): StripEntry {
  const strip = all.filter((item) => item.kind !== 'pick');
  const picks = all.flatMap((item) => (item.kind === 'pick' ? item.target : []));
  return {
    all,
    strip,
    picks,
    held: [...strip, ...carriedForms(picks)].flatMap((item) => heldRefOf(item) ?? []),
  };
}

export function pickEntry(target: AskItem): PickEntry {
  return { id: pickedId(target), kind: 'pick', target };
}

export function carriedForm(item: StripItem): CarriedItem | undefined {
  return item.kind === 'pick' ? stripOf(item.target) : item;
}

export function repeats(item: StripItem, other: StripItem): boolean {
  const [one, two] = [carriedForm(item), carriedForm(other)];
  return item.id === other.id || (one !== undefined && two !== undefined && sameThing(one, two));
}

/** The items that fit a message: of two equal ones the first stays, and what is over the limits is refused. */
export function fitted(list: readonly StripItem[]): { kept: StripItem[]; refused: StripItem[] } {
  const kept: StripItem[] = [];
  const refused: StripItem[] = [];
  for (const item of list) {
    if (!kept.some((other) => repeats(item, other))) (hasRoom(kept, item) ? kept : refused).push(item);
  }
  return { kept, refused };
}

function hasRoom(kept: readonly StripItem[], item: StripItem): boolean {
  const kind = countedKind(item);
  return !kind || kept.filter((other) => countedKind(other) === kind).length < MOST[kind];
}

function countedKind(item: StripItem): ReferenceKind | undefined {
  const form = carriedForm(item);
  if (form?.kind === 'todo' || form?.kind === 'session') return form.kind;
  return form && isUpload(form) ? 'file' : undefined;
}

export function sameItems(one: readonly StripItem[], other: readonly StripItem[]): boolean {
  const recordOf = (item: StripItem | undefined) => (item?.kind === 'pick' ? item.target : item);
  return one.length === other.length && one.every((item, at) => recordOf(item) === recordOf(other[at]));
}
