/** What the plus menu lists: a few of each kind, all of one kind by day, or what a search finds. */
import { REFERENCE_KINDS, type ReferenceKind } from '../../../main/conversation/message/item-reference.ts';
import type { SearchHit } from '../../../main/library/records/search-hit.ts';
import { type AskItem, sameItem } from '../../kit/detail-head/ask-pane.ts';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { formatDayLabel, formatListTime, formatTime } from '../../kit/formats/time.ts';
import type { PictureName } from '../../kit/icons/icons.ts';
import { t } from '../../kit/translator.ts';
import type { HeldRef } from '../draft/carried-item.ts';
import { fullText, MOST } from '../draft/message-limits.ts';
import { metaOf, type PlusEntries, type PlusEntry } from './plus-entries.ts';

export type PlusChoice =
  { item: AskItem } | { all: ReferenceKind } | { opens: 'mention' | 'computer' | 'connectors' };

export interface PlusRow {
  key: string;
  choice: PlusChoice;
  icon?: PictureName;
  title: string;
  /** Worded only when the row is drawn: few of thousands are. */
  meta?: () => string;
  snippet?: string;
  ticked?: boolean;
  disabled?: boolean;
  /** It leads further. */
  goes?: boolean;
}

export interface PlusGroup {
  head?: string;
  note?: string;
  rows: PlusRow[];
}

export interface PlusView {
  entries: PlusEntries;
  /** In lower case. */
  words: readonly string[];
  hits: readonly Pick<SearchHit, 'kind' | 'targetId' | 'snippet'>[];
  focused?: ReferenceKind;
  held: readonly HeldRef[];
  filesFull: boolean;
  canMention: boolean;
}

export const COPY = {
  todo: { head: 'tabs.todos', all: 'chat.plus-all-todos', search: 'chat.plus-search-todos' },
  session: { head: 'tabs.sessions', all: 'chat.plus-all-sessions', search: 'chat.plus-search-sessions' },
  file: { head: 'tabs.files', all: 'chat.plus-all-files', search: 'chat.plus-search-files' },
} as const;

const FIRST_FEW = 3;

export function holdsAll(text: string, words: readonly string[]): boolean {
  const lower = text.toLowerCase();
  return words.every((word) => lower.includes(word));
}

export function plusGroups(view: PlusView): PlusGroup[] {
  const { focused, words } = view;
  if (focused && words.length === 0) return byDay(view, focused);
  const groups = focused
    ? [{ head: t(COPY[focused].head), rows: foundRows(view, focused) }]
    : [
        { rows: words.length > 0 ? [] : fixedRows(view) },
        ...REFERENCE_KINDS.map((kind) => groupOf(view, kind)),
      ];
  return groups.filter(({ rows }) => rows.length > 0);
}

export function connectorsRow(): PlusRow {
  return {
    key: 'connectors',
    choice: { opens: 'connectors' },
    icon: 'plus',
    title: t('chat.plus-connectors'),
    goes: true,
  };
}

function fixedRows({ canMention, filesFull }: PlusView): PlusRow[] {
  const mention: PlusRow = {
    key: 'mention',
    choice: { opens: 'mention' },
    icon: 'at',
    title: t('chat.plus-mention'),
    meta: () => '@',
  };
  const computer: PlusRow = {
    key: 'computer',
    choice: { opens: 'computer' },
    icon: 'paperclip',
    title: t('chat.plus-computer'),
    meta: () => shortcutLabel('⌘U'),
    disabled: filesFull,
  };
  return canMention ? [mention, computer] : [computer];
}

function groupOf(view: PlusView, kind: ReferenceKind): PlusGroup {
  return {
    head: t(COPY[kind].head),
    note: kind !== 'file' && isFull(view, kind) ? fullText(kind) : undefined,
    rows: view.words.length > 0 ? foundRows(view, kind) : firstRows(view, kind),
  };
}

function firstRows(view: PlusView, kind: ReferenceKind): PlusRow[] {
  const entries = view.entries[kind];
  const rows = entries.slice(0, FIRST_FEW).map((entry) => rowOf(view, entry));
  if (entries.length <= FIRST_FEW) return rows;
  const title = t(COPY[kind].all, { count: entries.length });
  return [...rows, { key: `more:${kind}`, choice: { all: kind }, title, goes: true }];
}

/** What a search finds: by title first, then by what they say. */
function foundRows(view: PlusView, kind: ReferenceKind): PlusRow[] {
  const entries = view.entries[kind];
  const rows = new Map<string, PlusRow>();
  for (const entry of entries)
    if (holdsAll(entry.item.title, view.words)) rows.set(entry.item.id, rowOf(view, entry));
  for (const { targetId, snippet } of view.hits.filter((hit) => hit.kind === kind)) {
    const entry = rows.has(targetId) ? undefined : entries.find(({ item }) => item.id === targetId);
    if (entry) rows.set(targetId, { ...rowOf(view, entry), snippet });
  }
  return [...rows.values()];
}

function byDay(view: PlusView, kind: ReferenceKind): PlusGroup[] {
  const groups: PlusGroup[] = [];
  for (const entry of view.entries[kind]) {
    const head = formatDayLabel(entry.time);
    if (groups.at(-1)?.head !== head) groups.push({ head, rows: [] });
    groups.at(-1)?.rows.push(rowOf(view, entry, formatTime));
  }
  return groups;
}

function rowOf(
  view: PlusView,
  entry: PlusEntry,
  format: (time?: string) => string = formatListTime,
): PlusRow {
  const { item, icon } = entry;
  const ticked = view.held.some((ref) => sameItem(ref, item));
  return {
    key: `${item.kind}:${item.id}`,
    choice: { item },
    icon,
    title: item.title,
    meta: () => metaOf(entry, format),
    ticked,
    disabled: item.kind !== 'automation' && isFull(view, item.kind) && !ticked,
  };
}

function isFull({ held, filesFull }: PlusView, kind: ReferenceKind): boolean {
  return kind === 'file' ? filesFull : held.filter((ref) => ref.kind === kind).length >= MOST[kind];
}
