/** What the user changes in a plan before approving it: lines of a brief left out, other agents, models and efforts. */
import type { AgentModel, AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type {
  AgentOptions,
  PlanAgents,
  PlanExclusions,
  PlanOptions,
  PlanRecord,
} from '../../../../main/agents/messages/plan-record.ts';
import { entryOf } from '../../../../main/base/values/stored-values.ts';
import type { ConversationAgent } from '../../../../main/conversation/threads/agent-providers.ts';
import type { ModelChange } from '../../../conversation/models/model-choice.ts';
import { type PlacedStep, stepComputer } from './step-agents.ts';
import { stepWith } from './step-state.ts';

/** Each by step id. A step that was left as it was proposed has no entry. */
export interface StepChoices {
  removed: PlanExclusions;
  picks: PlanAgents<ConversationAgent>;
  options: PlanOptions;
}

const NO_PICKS: StepChoices['picks'] = {};
export const NO_CHOICES: StepChoices = { removed: {}, picks: NO_PICKS, options: {} };

export function withLineLeftOut(choices: StepChoices, stepId: string, lineId: string): StepChoices {
  const lines = new Set(entryOf(choices.removed, stepId)).add(lineId);
  return { ...choices, removed: { ...choices.removed, [stepId]: [...lines] } };
}

/** The model and effort go with the agent that they were chosen for. */
export function withPick(
  choices: StepChoices,
  stepId: string,
  proposed: ConversationAgent,
  picked: ConversationAgent,
): StepChoices {
  const picks = picked === proposed ? without(choices.picks, stepId) : { ...choices.picks, [stepId]: picked };
  return { ...choices, picks, options: without(choices.options, stepId) };
}

/** The choices with every step back at its proposed agent, which can't use another's model. */
export function withoutPicks(choices: StepChoices): StepChoices {
  return {
    ...choices,
    picks: NO_PICKS,
    options: Object.keys(choices.picks).reduce(without, choices.options),
  };
}

/** A new model starts from its own effort. An effort alone names no model, so that the plan's own stays. */
export function withOption(choices: StepChoices, stepId: string, change: ModelChange): StepChoices {
  const chosen =
    'model' in change ? { ...change, effort: null } : { ...entryOf(choices.options, stepId), ...change };
  return { ...choices, options: { ...choices.options, [stepId]: chosen } };
}

/** What goes along with the approval: nothing of what wasn't touched. */
export function forApproval({ removed, picks, options }: StepChoices) {
  return { exclusions: removed, options: unlessUntouched(options), picks: unlessUntouched(picks) };
}

/** The models that a step can use, and the ids that the user or else the plan chose among them. */
export function modelChoice(
  step: PlacedStep & { id: string },
  plan: PlanRecord,
  agents: Pick<AgentsStatus, 'devices'>,
  chosen: AgentOptions | undefined,
): { models: readonly AgentModel[]; model?: string; effort?: string } {
  const record = stepWith(plan, step.id);
  const planned: AgentOptions | undefined = record?.provider === step.provider ? record : undefined;
  const { model, effort } = { ...planned, ...chosen };
  const models = stepComputer(step, agents)?.models?.[step.provider] ?? [];
  return { models, model: model ?? undefined, effort: effort ?? undefined };
}

function without<Value>(byStep: Readonly<Record<string, Value>>, stepId: string): Record<string, Value> {
  const { [stepId]: _, ...rest } = byStep;
  return rest;
}

function unlessUntouched<ByStep extends object>(byStep: ByStep): ByStep | undefined {
  return Object.keys(byStep).length > 0 ? byStep : undefined;
}
