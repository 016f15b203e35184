import { useCallback } from 'react';
import { useApi } from '../../../kit/api.tsx';
import type { TodoCascade } from '../../model/todo-cascade.ts';
import { setTodoDone } from '../../writes/todo-writes.ts';
import type { NoticeBoard } from '../../writes/use-list-notice.ts';
import { useUndoOffer } from '../../writes/use-undo-offer.ts';
import type { WriteMany } from '../../writes/use-write-many.ts';
import { useToggles } from './use-toggles.ts';

interface CompletingOptions extends TodoCascade, Pick<NoticeBoard, 'run'> {
  writeMany: WriteMany;
}

export type Completing = ReturnType<typeof useCompleting>;

/** Ticks to-dos off with all that belongs to them, opens them again, and takes either back. */
export function useCompleting({ groups, cascade, run, writeMany }: CompletingOptions) {
  const api = useApi();
  const rowOf = useCallback((id: string) => groups.byId.get(id), [groups]);
  const isDone = (id: string) => rowOf(id)?.state === 'done';
  const write = (id: string, done: boolean) => setTodoDone(api, rowOf(id), id, done);

  const toggles = useToggles({ rowOf, send: (id, done) => run(() => write(id, done)) });
  const undo = useUndoOffer();
  /** What was refused or deleted since isn't done. */
  const undoable = undo.ids?.filter((id) => toggles.toggles.get(id)?.done ?? isDone(id));

  function toggle(id: string, done: boolean) {
    if (toggles.isHeld(id)) {
      if (undo.ids?.includes(id)) undo.clear();
      return toggles.cancel(id);
    }
    if (toggles.isSent(id)) return;
    if (done) undo.make([id]);
    else undo.takeOut([id]);
    toggles.begin(id, done);
  }

  /** Opens them again where all are done. */
  async function markDone(ids: readonly string[]) {
    const done = !ids.every(isDone);
    const changing = (done ? cascade(ids) : ids).filter((id) => isDone(id) !== done);
    const [only, ...others] = changing;
    if (only === undefined) return;
    if (others.length === 0) return toggle(only, done);
    if (!done) undo.takeOut(changing);
    for (const id of changing) if (toggles.toggles.has(id)) toggles.cancel(id);
    const failed = await writeMany('update', changing, (id) => write(id, done));
    if (done && failed === 0) undo.make(changing);
  }

  return {
    toggles: toggles.toggles,
    markDone,
    undoable,

    /** The circle of a row, and what it is to show. */
    tick: (id: string, done: boolean) => (done && !toggles.isHeld(id) ? markDone([id]) : toggle(id, done)),

    async takeBack() {
      undo.clear();
      const sent = undoable?.filter((id) => !toggles.isHeld(id)) ?? [];
      for (const id of undoable ?? []) toggles.cancel(id);
      const [only, ...others] = sent;
      if (only === undefined) return;
      if (others.length === 0) await run(() => write(only, false));
      else await writeMany('update', sent, (id) => write(id, false));
    },
  };
}
