/**
 * What was just chosen in a to-do's detail. The list shows it a moment later, on a busy computer half a second, and the
 * next choice already builds on it: a second tag on the first, a reminder on the day that was moved.
 */
import { useState } from 'react';
import { pause, schedule } from '../../../main/base/schedule.ts';
import type { LibraryTodo, TodoPatch } from '../../../main/library/todos/todo.ts';
import { TODO_FIELDS } from '../../../main/library/todos/todo-fields.ts';

const LISTED_BY_MS = 5000;

/** The note isn't chosen but typed, into a field that remembers it. */
const CHOICES = TODO_FIELDS.filter((field) => field !== 'note');

export interface OwnChanges {
  /** As it was listed last. */
  row: LibraryTodo;
  /** What the list doesn't show yet, oldest first. */
  patches: readonly TodoPatch[];
}

export function useOwnChanges(row: LibraryTodo, write: (patch: TodoPatch) => Promise<boolean>) {
  const [own, setOwn] = useState<OwnChanges>({ row, patches: [] });
  if (own.row !== row) setOwn(withRow(own, row));

  async function save(patch: TodoPatch) {
    setOwn((before) => withOwn(before, patch));
    // By then the list shows it, unless the back end refused it at once.
    const isTaken = await write(patch);
    if (isTaken) await pause(schedule, LISTED_BY_MS);
    setOwn((before) => ({ ...before, patches: before.patches.filter((each) => each !== patch) }));
    return isTaken;
  }
  return { item: itemOf(own), save };
}

export function itemOf({ row, patches }: OwnChanges): LibraryTodo {
  return patches.reduce(withChoices, row);
}

export function withOwn(own: OwnChanges, patch: TodoPatch): OwnChanges {
  return shows(itemOf(own), patch) ? own : { ...own, patches: [...own.patches, patch] };
}

/** Changes show in their order. If something else became of a choice, somebody made another, or it was refused. */
export function withRow({ row: before, patches }: OwnChanges, row: LibraryTodo): OwnChanges {
  const newest = patches.findLastIndex((patch) => shows(row, patch));
  if (newest >= 0) return { row, patches: patches.slice(newest + 1) };
  const isOvertaken = (patch: TodoPatch) =>
    choicesOf(row, chosenIn(patch)) !== choicesOf(before, chosenIn(patch));
  return { row, patches: patches.filter((patch) => !isOvertaken(patch)) };
}

function chosenIn(patch: TodoPatch) {
  return CHOICES.filter((field) => patch[field] !== undefined);
}

function withChoices(row: LibraryTodo, patch: TodoPatch): LibraryTodo {
  return {
    ...row,
    ...Object.fromEntries(chosenIn(patch).map((field) => [field, patch[field] ?? undefined])),
  };
}

function shows(row: LibraryTodo, patch: TodoPatch): boolean {
  return choicesOf(withChoices(row, patch)) === choicesOf(row);
}

/** Nothing chosen and no tags are the same. */
function choicesOf(row: LibraryTodo, fields: readonly (typeof CHOICES)[number][] = CHOICES): string {
  return JSON.stringify(fields.map((field) => row[field] ?? []));
}
