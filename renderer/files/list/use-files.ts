/*
 * Reads the library's files and narrows them to the ones the user wants to see. Layout and sort
 * are kept through `usePersisted`, while filter and tag are plain state and start afresh with the
 * component. The list flows one way: `all`, then `shown` after filter, tag and sort, then `order`
 * with the ids of `shown` in the same sequence.
 */
import { useMemo, useState } from 'react';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { useFileList } from '../../kit/data/library-lists.ts';
import { DEFAULT_SORT } from '../../kit/files/file-list.ts';
import { usePersisted } from '../../kit/page/use-persisted.ts';
import { tagsOf } from '../../kit/tags/tags.ts';
import { type FileFilter, isLayout, isSort, shownFiles } from './shown-files.ts';

/**
 * One shared array: a new `[]` in each render would count as a change of `all` and rerun the memos
 * below.
 */
const NONE: readonly LibraryFile[] = [];

/** The files, and what of them the user wants to see. */
export function useFiles() {
  const read = useFileList();
  const [layout, setLayout] = usePersisted('noriva.files.layout', 'list', isLayout);
  const [sort, setSort] = usePersisted('noriva.files.sort', DEFAULT_SORT, isSort);
  const [filter, setFilter] = useState<FileFilter>('all');
  const [chosenTag, setTag] = useState<string>();

  const all = read.data ?? NONE;
  const tags = useMemo(() => tagsOf(all), [all]);
  // A tag that no file has any more hides none.
  const tag = chosenTag !== undefined && tags.includes(chosenTag) ? chosenTag : undefined;
  // Taken apart so that the memo compares the two values, and a new sort object with equal ones
  // does not filter again.
  const { key, direction } = sort;
  const shown = useMemo(
    () => shownFiles(all, { filter, tag, sort: { key, direction } }),
    [all, filter, tag, key, direction],
  );
  const order = useMemo(() => shown.map(({ id }) => id), [shown]);

  return {
    read,
    all,
    shown,
    order,
    tags,
    tag,
    setTag,
    filter,
    setFilter,
    layout,
    setLayout,
    sort,
    setSort,
  };
}

export type Files = ReturnType<typeof useFiles>;
