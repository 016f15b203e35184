/** What can be done to automations: each change shows at once, and the back end's answer takes its place. */
import type {
  AutomationInput,
  AutomationPatch,
  AutomationTask,
} from '../../../main/agents/automations/automation.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { OptimisticChanges } from '../../kit/data/optimistic-changes.ts';
import { replaceById } from '../../kit/data/write-results.ts';
import { t } from '../../kit/translator.ts';
import { DRAFT_PREFIX, draftAutomation, isEnded, patchedAutomation } from './automation-records.ts';
import { refusalMessage } from './automation-words.ts';
import { dropPrompt } from './inspector/unsaved-prompts.ts';

export type AutomationWrites = ReturnType<typeof createAutomationWrites>;

/** Neither of the two when it was made, but no list is there any more, or yet, to show it. */
export interface Created {
  made?: AutomationTask;
  refusal?: string;
}

let drafts = 0;

export function createAutomationWrites(
  automations: BridgeObject['automations'],
  mutate: OptimisticChanges<AutomationTask[]>['mutate'],
) {
  /** `known`: the list before. What it lacks may tell that only the answer was lost. */
  async function create(input: AutomationInput, known?: readonly AutomationTask[]): Promise<Created> {
    const draft = draftAutomation(`${DRAFT_PREFIX}${++drafts}`, input);
    let made: AutomationTask | undefined;
    let refusal = t('automations.create-failed');
    const isTaken = await mutate({
      lane: laneOf(draft),
      change: (tasks) => [draft, ...tasks],
      // Here, since `failed` isn't asked once the screen has been left.
      send: () =>
        automations.create(input).catch(async (failure) => {
          const listed = known ? await automations.list().catch(() => []) : [];
          const found = listed.find(
            ({ id, prompt }) => prompt === input.prompt && !known?.some((task) => task.id === id),
          );
          if (found) return found;
          refusal = refusalMessage(failure, refusal);
          throw failure;
        }),
      settle(tasks, answer) {
        made = answer;
        return withAnswer(tasks, answer);
      },
      failed: () => refusal,
    });
    return isTaken ? { made } : { refusal };
  }

  return {
    create,

    update: (task: AutomationTask, patch: AutomationPatch) =>
      mutate({
        lane: laneOf(task),
        change: changing(task, (each) => patchedAutomation(each, patch)),
        send: () => automations.update(task.id, patch),
        settle: withAnswer,
        failed: (failure) => refusalMessage(failure, t('automations.save-failed')),
      }),

    setActive: (task: AutomationTask, active: boolean) =>
      mutate({
        lane: laneOf(task),
        change: changing(task, (each) => ({ ...each, status: active ? 'active' : 'paused' })),
        send: () => automations.setActive(task.id, active),
        settle: withAnswer,
        failed: t('automations.update-failed'),
      }),

    async remove(task: AutomationTask) {
      const isGone = await mutate({
        lane: laneOf(task),
        change: (tasks) => tasks.filter(({ id }) => id !== task.id),
        send: () => automations.delete(task.id),
        failed: t('automations.delete-failed'),
      });
      if (isGone) dropPrompt(task.id);
      return isGone;
    },

    /** The back end keeps one whose job is still running. */
    clearEnded: () =>
      mutate({
        lane: 'automations:ended',
        change: (tasks) => tasks.filter((task) => !isEnded(task)),
        send: () => automations.clearEnded(),
        settle: (tasks, deleted) => tasks.filter(({ id }) => !deleted.includes(id)),
        failed: t('automations.clear-failed'),
      }),

    /** A try and an edit never wait for one another. */
    tryNow: (task: AutomationTask) =>
      mutate({
        lane: `${laneOf(task)}:try`,
        change: (tasks) => tasks,
        send: () => automations.tryNow(task.id),
        failed: (failure) => refusalMessage(failure, t('automations.try-failed')),
      }),
  };
}

function laneOf({ id }: AutomationTask): string {
  return `automation:${id}`;
}

function changing({ id }: AutomationTask, change: (task: AutomationTask) => AutomationTask) {
  return (tasks: AutomationTask[]) => tasks.map((task) => (task.id === id ? change(task) : task));
}

/** An automation with the answer to a write, which doesn't know what is unread: only a list says that. */
function withAnswer(tasks: AutomationTask[], answer: AutomationTask): AutomationTask[] {
  const unread = tasks.find(({ id }) => id === answer.id)?.unread;
  return replaceById(tasks, unread ? { ...answer, unread } : answer);
}
