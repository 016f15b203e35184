/** The order of the automations, and what stands for one while the back end hasn't answered yet. */
import type {
  AutomationInput,
  AutomationPatch,
  AutomationTask,
} from '../../../main/agents/automations/automation.ts';
import { compareTexts } from '../../../main/base/values/text.ts';
import { wholeWords } from '../../../main/base/values/unspaced.ts';
import { instantOf } from './schedule/wall-clock.ts';

/** How many automations may run after each session. */
export const MAX_OPEN_AUTOMATIONS = 3;
export const DRAFT_PREFIX = 'draft:';

const ENDED: readonly AutomationTask['status'][] = ['completed', 'failed', 'cancelled'];
const DEFAULT_TITLE_MAX = 50;

export function isEnded({ status }: AutomationTask): boolean {
  return ENDED.includes(status);
}

export function isOpenAutomation({ trigger, status }: AutomationTask): boolean {
  return Boolean(trigger) && (status === 'active' || status === 'paused');
}

/** The back end has it. */
export function isMade({ id }: AutomationTask): boolean {
  return !id.startsWith(DRAFT_PREFIX);
}

/** The automations that haven't ended: what runs after each session, then what runs soonest, then what is paused. */
export function pageOrder(tasks: readonly AutomationTask[]): AutomationTask[] {
  return tasks
    .filter((task) => !isEnded(task))
    .sort(
      (one, other) =>
        rank(one) - rank(other) || compareNextRuns(one, other) || one.title.localeCompare(other.title),
    );
}

export function defaultTitle(instructions: string): string {
  const [line = ''] = instructions.trim().split('\n', 1);
  const characters = [...line];
  if (characters.length <= DEFAULT_TITLE_MAX) return line;
  return `${wholeWords(characters.slice(0, DEFAULT_TITLE_MAX - 1).join(''))}…`;
}

export function draftAutomation(id: string, input: AutomationInput): AutomationTask {
  const { prompt, title, timezone } = input;
  return {
    id,
    title: title || defaultTitle(prompt),
    prompt,
    status: 'active',
    scheduledAt: 'at' in input ? instantOf(input.at, timezone) : null,
    recurrence: 'recurrence' in input ? input.recurrence : null,
    nextRunAt: null,
    timezone,
    trigger: 'trigger' in input ? input.trigger : null,
    lastRun: null,
  };
}

export function patchedAutomation(task: AutomationTask, patch: AutomationPatch): AutomationTask {
  const { title = task.title, prompt = task.prompt, timezone = task.timezone, at, recurrence } = patch;
  const patched = { ...task, title, prompt, timezone };
  if (at) return { ...patched, scheduledAt: instantOf(at, timezone), recurrence: null, nextRunAt: null };
  return recurrence ? { ...patched, scheduledAt: null, recurrence, nextRunAt: null } : patched;
}

function rank({ status, trigger }: AutomationTask): number {
  if (status === 'paused') return 2;
  return trigger ? 0 : 1;
}

function compareNextRuns({ nextRunAt: one }: AutomationTask, { nextRunAt: other }: AutomationTask): number {
  return one && other ? compareTexts(one, other) : Number(!one) - Number(!other);
}
