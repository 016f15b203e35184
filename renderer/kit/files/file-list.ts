/** The order of a list of files, and the way from one of its pictures to the next. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { fileKindOf, kindLabel } from './file-kind.ts';

export interface FileSort {
  key: 'name' | 'kind' | 'size' | 'modified';
  direction: 'asc' | 'desc';
}

export const DEFAULT_SORT: FileSort = { key: 'modified', direction: 'desc' };

/** "Track 2" stands before "Track 10", whatever their case. */
const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

export function toggleSort({ key, direction }: FileSort, chosen: FileSort['key']): FileSort {
  if (chosen === key) return { key, direction: direction === 'asc' ? 'desc' : 'asc' };
  return { key: chosen, direction: chosen === 'name' || chosen === 'kind' ? 'asc' : 'desc' };
}

export function sortFiles<File extends LibraryFile>(files: readonly File[], sort: FileSort): File[] {
  const sign = sort.direction === 'asc' ? 1 : -1;
  if (sort.key === 'name')
    return files.toSorted((one, other) => sign * collator.compare(one.name, other.name));
  if (sort.key === 'kind') return sortByKind(files, sign);
  return sortByValue(files, sign, sort.key === 'size' ? ({ size }) => size : modifiedAt);
}

/** Within one kind the names go from A to Z in both directions. */
function sortByKind<File extends LibraryFile>(files: readonly File[], sign: number): File[] {
  return files
    .map((file) => ({ file, label: kindLabel(file) }))
    .sort(
      (one, other) =>
        sign * collator.compare(one.label, other.label) || collator.compare(one.file.name, other.file.name),
    )
    .map(({ file }) => file);
}

/** What has no value stands last in both directions. */
function sortByValue<File extends LibraryFile>(
  files: readonly File[],
  sign: number,
  measure: (file: File) => number | undefined,
): File[] {
  return files
    .map((file) => ({ file, value: measure(file) }))
    .sort((one, other) => {
      if (one.value === undefined || other.value === undefined)
        return Number(one.value === undefined) - Number(other.value === undefined);
      return sign * (one.value - other.value);
    })
    .map(({ file }) => file);
}

function modifiedAt({ updatedAt }: LibraryFile): number | undefined {
  return instantOf(updatedAt);
}

export interface ImageNeighbours<File> {
  previous?: File;
  next?: File;
  /** Counted from 1; 0 for a file that is no picture of the list. */
  position: number;
  total: number;
}

export function imageNeighbours<File extends LibraryFile>(
  shown: readonly File[],
  id: string,
): ImageNeighbours<File> {
  const images = shown.filter((file) => fileKindOf(file) === 'image');
  const at = images.findIndex((image) => image.id === id);
  const around = at < 0 ? {} : { previous: images[at - 1], next: images[at + 1] };
  return { ...around, position: at + 1, total: images.length };
}
