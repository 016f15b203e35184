/** What the approval and progress cards say, which stand in the chat while drafts aren't switched on. */
import type { PlanRecord } from '../../../../main/agents/messages/plan-record.ts';
import type { PlanStep } from '../../../../main/library/transcript/agent-plan.ts';
import { t } from '../../../kit/translator.ts';
import type { WorkSign } from '../../state-sign.tsx';
import { isChecking, isRetryable, isRunning, isStuck, type StepRowState } from './step-state.ts';
import { stateText, stepNumber, withElapsed } from './step-words.ts';

export interface StateLine {
  icon: WorkSign;
  words: string;
}

const LINES: Record<Exclude<StepRowState['kind'], 'working' | 'waiting'>, StateLine> = {
  stopping: { icon: 'spinner', words: t('agent.turn.stopping') },
  needs: { icon: 'warning', words: stateText('needs') },
  offline: { icon: 'clock', words: t('work.waiting-computer') },
  queued: { icon: 'clock', words: t('proposals.draft.state-queued') },
  done: { icon: 'check', words: stateText('done') },
  failed: { icon: 'warning', words: t('proposals.progress.failed') },
  stopped: { icon: 'stopSolid', words: stateText('stopped') },
  not_started: { icon: 'clock', words: stateText('not_started') },
  starting: { icon: 'spinner', words: t('proposals.starting') },
};

export function stateLine(state: StepRowState, now: number): StateLine {
  if (state.kind === 'working')
    return { icon: 'working', words: withElapsed(stateText('working'), state.since, now) };
  if (state.kind !== 'waiting') return LINES[state.kind];
  const step = stepNumber(state.after ?? '');
  if (state.wait === 'checking') return { icon: 'clock', words: t('proposals.draft.checking', { step }) };
  if (state.wait === 'paused') return { icon: 'clock', words: t('proposals.draft.state-paused') };
  if (isStuck(state)) return LINES.not_started;
  const words = step ? t('proposals.progress.after', { step }) : t('proposals.progress.after-another');
  return { icon: 'clock', words };
}

/** The whole plan in one line. */
export function headLine(states: readonly StepRowState[], { paused }: Pick<PlanRecord, 'paused'>): StateLine {
  const stepsOf = (count: number) => t('work.ask.steps', { count });
  const steps = stepsOf(states.length);
  const done = states.filter(({ kind }) => kind === 'done').length;
  const retryable = states.filter(isRetryable).length;
  const so = (how: 'working' | 'checking' | 'paused' | 'waiting') =>
    t(`proposals.progress.head.${how}`, { done, steps });
  if (states.some(isRunning)) return { icon: 'working', words: so('working') };
  if (states.some(isChecking)) return { icon: 'clock', words: so('checking') };
  if (retryable > 0)
    return { icon: 'warning', words: t('proposals.progress.head.failed', { steps: stepsOf(retryable) }) };
  if (!states.some(isStuck)) return { icon: 'check', words: t('proposals.progress.head.done', { steps }) };
  return { icon: 'clock', words: so(paused === 'limit' ? 'paused' : 'waiting') };
}

export function startsWhenLine({
  after,
  startsWhen: condition,
}: Pick<PlanStep, 'after' | 'startsWhen'>): string | undefined {
  if (!after) return undefined;
  const step = stepNumber(after);
  return condition
    ? t('proposals.progress.when-done-and', { step, condition })
    : t('proposals.progress.when-done', { step });
}

export function askTitle(agent: string, folder: string | undefined): string {
  return t(folder ? 'work.handoff-ask.title' : 'work.handoff-ask.title-no-folder', { agent, folder });
}
