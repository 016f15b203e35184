/** What drafts, steppers and the tray say of a step. */
import { formatElapsed } from '../../../../main/base/values/elapsed.ts';
import { instantOf } from '../../../../main/base/values/instants.ts';
import { previewLine } from '../../../../main/conversation/threads/preview-line.ts';
import { failureText } from '../../../kit/data/failure-text.ts';
import { t } from '../../../kit/translator.ts';
import { HAND_OVERS, isStuck, type PlainState, type StepRowState } from './step-state.ts';

export interface StepAction {
  label: string;
  onClick: () => void;
}

const KEY_ENDS = {
  working: 'working',
  needs: 'needs',
  done: 'done',
  failed: 'failed',
  stopped: 'stopped',
  not_started: 'not-started',
  waits: 'waits-plain',
} as const satisfies Record<PlainState, string>;

/** `after` is the position of the step that it waits for. */
export function stateText(state: PlainState, after?: number): string {
  if (state === 'waits' && after) return t('proposals.draft.state-waits', { after });
  return t(`proposals.draft.state-${KEY_ENDS[state]}`);
}

export function foldPart(step: number, agent: string, state: PlainState): string {
  return t(`proposals.draft.step-${KEY_ENDS[state]}`, { step, agent });
}

export function stepWord(state: StepRowState, now: number, after: number): string {
  switch (state.kind) {
    case 'working':
      return withElapsed(stateText('working'), state.since, now);
    case 'stopping':
      return t('agent.turn.stopping');
    case 'starting':
      return t('proposals.starting');
    case 'offline':
      return t('work.waiting-computer');
    case 'queued':
      return t('proposals.draft.state-queued');
    case 'waiting':
      if (state.wait === 'checking') return t('proposals.draft.checking', { step: after });
      if (state.wait === 'paused') return t('proposals.draft.state-paused');
      return isStuck(state) ? stateText('not_started') : stateText('waits', after);
    default:
      return stateText(state.kind);
  }
}

export function withElapsed(words: string, since: string | undefined, now: number): string {
  const start = instantOf(since);
  return start === undefined ? words : `${words} · ${formatElapsed(now - start)}`;
}

/** Why it waits for the user. */
export function detailOf(state: StepRowState): string | undefined {
  if (state.kind !== 'waiting') return undefined;
  if (state.wait === 'paused') return t('proposals.draft.paused', { count: HAND_OVERS });
  return state.wait === 'held' ? state.reason : undefined;
}

/** What went wrong, or what holds it back. */
export function noteOf(state: StepRowState, summary: string | undefined): string | undefined {
  return state.kind === 'failed' && summary ? previewLine(summary) : detailOf(state);
}

export function startLabel(state: StepRowState): string {
  if (state.kind !== 'waiting') return t('proposals.draft.retry');
  return t(state.wait === 'paused' ? 'proposals.draft.continue' : 'proposals.draft.start-anyway');
}

export function actOf(state: StepRowState, onClick: () => void): StepAction | undefined {
  return isStuck(state) ? { label: startLabel(state), onClick } : undefined;
}

export function stepNumber(stepId: string): string {
  return stepId.replace(/^s/, '');
}

export function reasonOf(error: unknown): string {
  return failureText(error, t('errors.action-failed'));
}
