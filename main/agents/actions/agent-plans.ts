/** The user's decisions on a plan whose steps hand work to agents. The back end answers each with the plan. */
import { language, t } from '../../../catalogs/app-language.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { present } from '../../base/values/stored-values.ts';
import type { ConversationAgent } from '../../conversation/threads/agent-providers.ts';
import { failedTo } from '../agents-error.ts';
import type {
  PlanAgents,
  PlanApproved,
  PlanExclusions,
  PlanOptions,
  PlanRecord,
} from '../messages/plan-record.ts';
import { textFor } from './refusal-texts.ts';

const STEP_GONE = 'That step is no longer in this plan.';

const REASONS = {
  plan_closed: 'This plan is closed.',
  plan_not_found: 'This plan is no longer there.',
  plan_not_approved: 'This plan has not been approved.',
  step_not_runnable: 'This step is already running or done.',
  step_waiting: 'This step waits for an earlier step to complete.',
  invalid_exclusion: 'That line can no longer be left out. Say what to change instead.',
  remember_needs_ask: "Couldn't save that preference.",
  invalid_provider: STEP_GONE,
  invalid_options: STEP_GONE,
};

export interface AgentPlansDeps {
  api: Pick<QuarroApi, 'approvePlan' | 'runPlanStep' | 'stopPlan'>;
  generation: () => number;
  onPlan: (plan: PlanRecord) => void;
}

export interface AgentPlans {
  approvePlan: (
    planId: string,
    exclude: PlanExclusions,
    remember?: boolean,
    providers?: PlanAgents<ConversationAgent>,
    options?: PlanOptions,
  ) => Promise<PlanApproved>;
  runPlanStep: (planId: string, stepId: string, provider?: ConversationAgent) => Promise<void>;
  stopPlan: (planId: string) => Promise<void>;
}

export function createAgentPlans({ api, generation, onPlan }: AgentPlansDeps): AgentPlans {
  async function decide<Plan extends PlanRecord>(what: string, ask: () => Promise<Plan>): Promise<Plan> {
    const begun = generation();
    const plan = await ask().catch((failure) => {
      throw failedTo(`${what} a plan`, failure, textFor(failure, REASONS) ?? t('errors.action-failed'));
    });
    if (generation() === begun) onPlan(plan);
    return plan;
  }

  return {
    async approvePlan(planId, exclude, remember, providers, options) {
      const choices = present({
        exclude: withEntries(exclude),
        remember: remember || undefined,
        providers: withEntries(providers),
        options: withEntries(options),
        deviceLocale: language,
      });
      const { remembered } = await decide('approve', () => api.approvePlan(planId, choices));
      return present({ remembered });
    },
    async runPlanStep(planId, stepId, provider) {
      const run = present({ provider, deviceLocale: language });
      await decide('run a step of', () => api.runPlanStep(planId, stepId, run));
    },
    async stopPlan(planId) {
      await decide('stop', () => api.stopPlan(planId));
    },
  };
}

function withEntries(bySteps: object = {}): object | undefined {
  return Object.keys(bySteps).length > 0 ? bySteps : undefined;
}
