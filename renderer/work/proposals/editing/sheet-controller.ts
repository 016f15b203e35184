/**
 * Runs the edit sheet of one proposal. It outlives the pane that shows the proposal: an edit on its way is still
 * waited for by a start from the card.
 */
import { useSyncExternalStore } from 'react';
import type { ProposalEdit } from '../../../../main/library/todos/todo-proposals.ts';
import { failureText } from '../../../kit/data/failure-text.ts';
import { createStore } from '../../../kit/data/store.ts';
import { t } from '../../../kit/translator.ts';
import {
  type EditSheet,
  emptySheet,
  type GateVerdict,
  gate,
  reduce,
  type SheetEvent,
  type SheetSend,
  type SubmittedEvent,
} from './edit-sheet.ts';

/** Saves one edit, and answers the new revision where there is one. The message of its failure is shown. */
export type Transport = (edit: ProposalEdit, rev: number | undefined) => Promise<number> | number | undefined;

export interface SheetController {
  get: () => EditSheet;
  subscribe: (listener: () => void) => () => void;
  dispatch: (event: SheetEvent) => void;
  /** Answers whether the edit was taken. */
  submit: (event: SubmittedEvent) => Promise<boolean>;
  /** Waits until every edit is answered, also those that are made meanwhile. */
  settle: () => Promise<GateVerdict>;
  /** For the screen that shows the proposal: it knows where edits go. */
  setTransport: (transport: Transport) => void;
}

export function createSheetController(): SheetController {
  const { get, put, set, subscribe } = createStore(emptySheet);
  const pending: SheetEvent[] = [];
  const waiters: (() => void)[] = [];
  const answers = new Map<number, (taken: boolean) => void>();
  let tags = 0;
  let isRunning = false;
  let transport: Transport = () => {
    throw new Error(t('proposals.refused.failed'));
  };

  /** A transport that answers at once comes back here: its event waits its turn, and listeners hear once. */
  function dispatch(event: SheetEvent) {
    pending.push(event);
    if (isRunning) return;
    const before = get();
    isRunning = true;
    try {
      for (let next = pending.shift(); next; next = pending.shift()) {
        const { sheet, sends } = reduce(get(), next);
        put(sheet);
        for (const each of sends) send(each);
      }
    } finally {
      isRunning = false;
    }
    if (get() !== before) set(get());
    if (get().queue.length === 0) for (const wake of waiters.splice(0)) wake();
  }

  function send({ id, edit, rev, tag }: SheetSend) {
    function end(event: SheetEvent) {
      dispatch(event);
      if (tag === undefined) return;
      answers.get(tag)?.(event.type === 'ack');
      answers.delete(tag);
    }
    const ack = (saved?: number) => end({ type: 'ack', id, rev: saved });
    const refuse = (failure: unknown) =>
      end({ type: 'refuse', id, message: failureText(failure, t('proposals.refused.failed')) });
    try {
      const answer = transport(edit, rev);
      if (typeof answer === 'object') answer.then(ack, refuse);
      else ack(answer);
    } catch (failure) {
      refuse(failure);
    }
  }

  function submit(event: SubmittedEvent): Promise<boolean> {
    const tag = ++tags;
    return new Promise((answer) => {
      answers.set(tag, answer);
      dispatch({ ...event, tag });
    });
  }

  const idle = () => new Promise<void>((wake) => waiters.push(wake));

  async function settle(): Promise<GateVerdict> {
    while (get().queue.length > 0) await idle();
    return gate(get());
  }

  function setTransport(newest: Transport) {
    transport = newest;
  }

  return { get, subscribe, dispatch, submit, settle, setTransport };
}

const sheets = new Map<string, SheetController>();

export function sheetOf(proposalId: string): SheetController {
  const sheet = sheets.get(proposalId) ?? createSheetController();
  sheets.set(proposalId, sheet);
  return sheet;
}

export function peekSheet(proposalId: string): SheetController | undefined {
  return sheets.get(proposalId);
}

export function forgetSheets(proposalIds: readonly string[]) {
  for (const id of proposalIds) sheets.delete(id);
}

export function useSheet({ subscribe, get }: SheetController): EditSheet {
  return useSyncExternalStore(subscribe, get);
}
