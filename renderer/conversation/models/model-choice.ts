/** Which model and effort an agent works with: from what its computer offers, what was chosen, and its defaults. */
import type { AgentModel } from '../../../main/agents/computer/agents-status.ts';

/** Stands for the agent's own choice, and is never offered as one. */
export const DEFAULT_MODEL_ID = 'default';

export type ModelChange = { model: string } | { effort: string };

export interface ThreadModel {
  model?: AgentModel;
  /** Nobody chose it. */
  isDefault: boolean;
}

/** `resolved` is what the agent said that its default is. */
export function threadModel(
  models: readonly AgentModel[],
  chosen?: string | null,
  resolved?: string,
): ThreadModel {
  const named = (id: string) => models.find((model) => model.id === id) ?? { id, label: id };
  if (chosen && chosen !== DEFAULT_MODEL_ID) return { model: named(chosen), isDefault: false };
  return { model: resolved ? named(resolved) : models.find(({ isDefault }) => isDefault), isDefault: true };
}

export function resolveEffort(
  model: AgentModel | undefined,
  chosen?: string | null,
  threadDefault?: string,
): string | undefined {
  return [chosen, threadDefault, model?.defaultEffort].find(
    (effort): effort is string => !!effort && !!model?.efforts?.includes(effort),
  );
}

/** The models that are shown at once, and those that wait behind "More models". */
export function splitModels(models: readonly AgentModel[]): { shown: AgentModel[]; more: AgentModel[] } {
  const offered = models.filter(({ id }) => id !== DEFAULT_MODEL_ID);
  if (!offered.some(({ latest }) => latest)) return { shown: offered, more: [] };
  return { shown: offered.filter(({ latest }) => latest), more: offered.filter(({ latest }) => !latest) };
}
