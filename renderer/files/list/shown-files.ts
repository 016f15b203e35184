/** Which files the list shows, and in which order. */
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { isNote } from '../../kit/files/file-kind.ts';
import { type FileSort, sortFiles } from '../../kit/files/file-list.ts';
import { joinGroups } from '../../kit/menus/menu-items.ts';
import { hasTag } from '../../kit/tags/tags.ts';
import { t } from '../../kit/translator.ts';

/**
 * The keys double as ids in the menu, after 'show:', and their order is the order there.
 */
export const FILTERS = {
  all: t('files.filter.all'),
  notes: t('files.filter.notes'),
  documents: t('files.filter.documents'),
};
export type FileFilter = keyof typeof FILTERS;

export const COLUMNS: Record<FileSort['key'], string> = {
  name: t('files.column.name'),
  kind: t('files.column.kind'),
  size: t('files.column.size'),
  modified: t('files.column.modified'),
};

const LAYOUTS = { list: t('files.list'), grid: t('files.grid') };
export type FileLayout = keyof typeof LAYOUTS;

export const DIRECTIONS = { asc: t('files.ascending'), desc: t('files.descending') };

export interface Narrowing {
  filter: FileFilter;
  /**
   * Left out, it narrows nothing.
   */
  tag?: string;
  sort: FileSort;
}

/**
 * A file has to pass both the filter and the tag. Filtering makes a new array, so the sorting is
 * done on that and not on all.
 */
export function shownFiles(all: readonly LibraryFile[], { filter, tag, sort }: Narrowing): LibraryFile[] {
  return sortFiles(
    all.filter((file) => passes(file, filter) && hasTag(file, tag)),
    sort,
  );
}

function passes({ mimeType }: LibraryFile, filter: FileFilter): boolean {
  // Notes and documents divide the files between them. For an image isNote is false: under
  // 'documents' false equals false and it passes, under 'notes' false meets true and it doesn't.
  return filter === 'all' || isNote(mimeType) === (filter === 'notes');
}

/** The numbers are of all files, whatever their tags. */
export function scopeMenu(all: readonly LibraryFile[], filter: FileFilter): MenuEntry[] {
  const countOf = (each: FileFilter) => all.filter((file) => passes(file, each)).length;
  return [
    heading(t('files.show')),
    ...namesOf(FILTERS).map((each) => ({
      id: `show:${each}`,
      label: `${FILTERS[each]}  ${countOf(each)}`,
      checked: each === filter,
    })),
  ];
}

/**
 * The ids made here have to stay in the form that viewChoice compares with, a kind and a name with
 * a colon between.
 */
export function viewMenu(layout: FileLayout, sort: FileSort): MenuEntry[] {
  return joinGroups([
    [heading(t('files.view-as')), ...choices('layout', LAYOUTS, layout)],
    [heading(t('files.sort-by')), ...choices('sort', COLUMNS, sort.key)],
    choices('order', DIRECTIONS, sort.direction),
  ]);
}

/** What was chosen in one of these menus. A column keeps the direction. */
export function viewChoice(id: string): {
  layout?: FileLayout;
  filter?: FileFilter;
  sort?: Partial<FileSort>;
} {
  // Compares the whole id with each known one, so an unknown kind or name gives undefined.
  const chosen = <Name extends string>(kind: string, labels: Record<Name, string>) =>
    namesOf(labels).find((name) => id === `${kind}:${name}`);
  // An id has one kind, so at most one of these two is found. 'order:asc' gives a sort of only {
  // direction: 'asc' }, to be merged over the current one.
  const key = chosen('sort', COLUMNS);
  const direction = chosen('order', DIRECTIONS);
  return {
    layout: chosen('layout', LAYOUTS),
    filter: chosen('show', FILTERS),
    sort: (key && { key }) ?? (direction && { direction }),
  };
}

/**
 * Disabled, so it can't be chosen. All headings share one id, which matches no choice.
 */
function heading(label: string): MenuEntry {
  return { id: 'heading', label, enabled: false };
}

function choices<Name extends string>(
  kind: string,
  labels: Record<Name, string>,
  current: Name,
): MenuEntry[] {
  return namesOf(labels).map((name) => ({
    id: `${kind}:${name}`,
    label: labels[name],
    checked: name === current,
  }));
}

/**
 * Object.keys gives plain strings. The guard drops none of them and only gives them back their
 * type.
 */
function namesOf<Name extends string>(labels: Record<Name, string>): Name[] {
  return Object.keys(labels).filter((name): name is Name => name in labels);
}

export function isLayout(value: unknown): value is FileLayout {
  return value === 'list' || value === 'grid';
}

export function isSort(value: unknown): value is FileSort {
  // typeof calls null an object too, and taking it apart below would throw.
  if (typeof value !== 'object' || value === null) return false;
  // The fields are typed as unknown, so each has to be checked before the value counts as a sort.
  // hasOwn keeps out inherited names such as 'toString', which the in operator would accept as a
  // column.
  const { key, direction }: Partial<Record<keyof FileSort, unknown>> = value;
  return (
    typeof key === 'string' && Object.hasOwn(COLUMNS, key) && (direction === 'asc' || direction === 'desc')
  );
}
