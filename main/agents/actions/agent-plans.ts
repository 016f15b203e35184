/** The user's decisions on a plan whose steps hand work to agents. The back end answers each with the plan. */
import { language, t } from '../../../catalogs/app-language.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { refusalCode } from '../../account/back-end/quarro-api-error.ts';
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

export interface AgentPlansDeps {
  api: Pick<QuarroApi, 'approvePlan' | 'runPlanStep' | 'stopPlan'>;
  /**
   * Compared before and after a request. A different number means that the sign-in has changed
   * meanwhile.
   */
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
  // Sends one decision and passes the plan from the reply on to onPlan. The first argument only
  // completes the failure's description: "run a step of" becomes "run a step of a plan".
  async function decide<Plan extends PlanRecord>(what: string, ask: () => Promise<Plan>): Promise<Plan> {
    // Has to be read before the request starts. Read afterwards, it would match every time, and a
    // plan of the earlier sign-in would be shown.
    const begun = generation();
    const plan = await ask().catch((failure) => {
      // A refusal whose code has no text of its own, or that has no code, falls back to the
      // general text.
      const reason = `proposals.progress.refused.${refusalCode(failure)}`;
      throw failedTo(`${what} a plan`, failure, t(reason, { defaultValue: t('errors.action-failed') }));
    });
    if (generation() === begun) onPlan(plan);
    return plan;
  }

  return {
    async approvePlan(planId, exclude, remember, providers, options) {
      // An empty map and a false remember both become undefined, so that they don't count as
      // choices made.
      const choices = present({
        exclude: withEntries(exclude),
        remember: remember || undefined,
        providers: withEntries(providers),
        options: withEntries(options),
        deviceLocale: language,
      });
      const { remembered } = await decide('approve', () => api.approvePlan(planId, choices));
      // The caller learns only whether the choice was remembered; the plan itself has gone to
      // onPlan.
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

/**
 * An omitted map is treated like an empty one.
 */
function withEntries(bySteps: object = {}): object | undefined {
  return Object.keys(bySteps).length > 0 ? bySteps : undefined;
}
