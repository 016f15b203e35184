/**
 * Taking back one change that the product AI made to a file. The state is the window's and goes by checkpoint, so a
 * step that is drawn twice, or drawn again later, says the same.
 */
import { useSyncExternalStore } from 'react';
import type { ChangeUndoResult } from '../../../main/agents/messages/change-undo.ts';
import type { ReplyStep } from '../../../main/conversation/steps/reply-step.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { createStore } from '../../kit/data/store.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';

export type StepUndo = NonNullable<ReplyStep['undo']>;
export type OnUndo = (undo: StepUndo) => Promise<ChangeUndoResult>;

export type UndoState =
  | { status: 'working' }
  | { status: 'done'; result: ChangeUndoResult }
  | { status: 'failed'; message: string };

export interface StepLine {
  title: string;
  detail?: string;
  /** The detail is a failure. */
  alert?: boolean;
}

const states = createStore<ReadonlyMap<string, UndoState>>(new Map());

/** Undoes a change. Never fails: what went wrong becomes the checkpoint's state. */
export async function undoChange(checkpointId: string, ask: () => Promise<ChangeUndoResult>): Promise<void> {
  const become = (state: UndoState) => states.set(new Map(states.get()).set(checkpointId, state));
  become({ status: 'working' });
  try {
    become({ status: 'done', result: await ask() });
  } catch (error) {
    become({ status: 'failed', message: failureText(error, t('agent.undo.file-failed')) });
  }
}

export function undoStateOf(checkpointId: string | undefined): UndoState | undefined {
  return checkpointId === undefined ? undefined : states.get().get(checkpointId);
}

export function useUndoState(checkpointId: string | undefined): UndoState | undefined {
  return useSyncExternalStore(states.subscribe, () => undoStateOf(checkpointId));
}

/** A refusal is an answer too: only a failure may be tried again. */
export function canUndo(state: UndoState | undefined): boolean {
  return state?.status !== 'done';
}

export function undoLine({ title, detail, undo }: ReplyStep, state: UndoState | undefined): StepLine {
  if (state?.status === 'failed') return { title, detail: state.message, alert: true };
  if (state?.status !== 'done') return { title, detail };
  const { result } = state;
  if (result.status !== 'ok') return { title, detail: onThis(t(`agent.undo.file-refused.${result.code}`)) };
  const path = result.path || undo?.path;
  return { title: t('agent.undo.undone'), detail: t(`agent.undo.file-${result.kind}`, { path }) };
}
