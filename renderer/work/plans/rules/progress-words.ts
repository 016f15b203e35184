/** What the approval and progress cards say, which stand in the chat while drafts aren't switched on. */
import type { PlanRecord } from '../../../../main/agents/messages/plan-record.ts';
import type { PlanStep } from '../../../../main/library/transcript/agent-plan.ts';
import { t } from '../../../kit/translator.ts';
import type { WorkSign } from '../../state-sign.tsx';
import { isChecking, isRetryable, isRunning, isStuck, type StepRowState } from './step-state.ts';
import { stepNumber, withElapsed } from './step-words.ts';

export interface StateLine {
  icon: WorkSign;
  words: string;
}

const LINES: Record<Exclude<StepRowState['kind'], 'working' | 'waiting'>, StateLine> = {
  stopping: { icon: 'spinner', words: 'Stopping…' },
  needs: { icon: 'warning', words: 'Needs you' },
  offline: { icon: 'clock', words: 'Waiting for your computer' },
  queued: { icon: 'clock', words: 'Queued' },
  done: { icon: 'check', words: 'Done' },
  failed: { icon: 'warning', words: "Couldn't finish" },
  stopped: { icon: 'stopSolid', words: 'Stopped' },
  not_started: { icon: 'clock', words: 'Not started' },
  starting: { icon: 'spinner', words: 'Starting…' },
};

export function stateLine(state: StepRowState, now: number): StateLine {
  if (state.kind === 'working') return { icon: 'working', words: withElapsed('Working', state.since, now) };
  if (state.kind !== 'waiting') return LINES[state.kind];
  const step = state.after && ` ${stepNumber(state.after)}`;
  if (state.wait === 'checking') return { icon: 'clock', words: `Noriva is checking step${step ?? ''}` };
  if (state.wait === 'paused') return { icon: 'clock', words: 'Paused' };
  if (isStuck(state)) return LINES.not_started;
  return { icon: 'clock', words: step ? `Starts after step${step}` : 'Starts after another step' };
}

/** The whole plan in one line. */
export function headLine(states: readonly StepRowState[], { paused }: Pick<PlanRecord, 'paused'>): StateLine {
  const steps = plural(states.length, 'step');
  const count = `${states.filter(({ kind }) => kind === 'done').length} of ${steps}`;
  const retryable = states.filter(isRetryable).length;
  if (states.some(isRunning)) return { icon: 'working', words: `${count} · working` };
  if (states.some(isChecking)) return { icon: 'clock', words: `${count} · checking` };
  if (retryable > 0) return { icon: 'warning', words: `${plural(retryable, 'step')} could not finish` };
  if (!states.some(isStuck)) return { icon: 'check', words: `All ${steps} done` };
  return { icon: 'clock', words: `${count} · ${paused === 'limit' ? 'paused' : 'waiting for you'}` };
}

export function plural(count: number, word: string, words = `${word}s`): string {
  return `${count} ${count === 1 ? word : words}`;
}

export function startsWhenLine({
  after,
  startsWhen,
}: Pick<PlanStep, 'after' | 'startsWhen'>): string | undefined {
  return after && `starts when step ${stepNumber(after)} is done${startsWhen ? ` and ${startsWhen}` : ''}`;
}

export function askTitle(agent: string, folder: string | undefined): string {
  return t(folder ? 'work.handoff-ask.title' : 'work.handoff-ask.title-no-folder', { agent, folder });
}
