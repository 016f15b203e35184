/*
 * Turns models, efforts and token counts into the short words that the interface shows.
 */
import type { AgentModel } from '../../../main/agents/computer/agents-status.ts';
import { t } from '../../kit/translator.ts';
import { DEFAULT_MODEL_ID, type ThreadModel } from './model-choice.ts';

/**
 * The labels are translated once, when the module loads.
 */
export const EFFORT_LABELS: ReadonlyMap<string, string> = new Map(
  (['minimal', 'low', 'medium', 'high', 'xhigh', 'max'] as const).map((effort) => [
    effort,
    t(`agent.efforts.${effort}`),
  ]),
);

export function shortModelLabel(label: string): string {
  // Cuts one bracketed ending: "Large (new)" becomes "Large". "(old)" would become empty, so it
  // stays whole.
  return label.replace(/\s*\([^()]*\)\s*$/, '') || label;
}

export function threadModelLabel({ model, isDefault }: ThreadModel): string | undefined {
  if (!model) return undefined;
  const label = shortModelLabel(model.label);
  return isDefault && model.id !== DEFAULT_MODEL_ID ? t('agent.default-model', { model: label }) : label;
}

export function effortLabel(effort: string): string {
  // An effort that isn't in the map shows its id with a capital: "ultra" becomes "Ultra".
  return EFFORT_LABELS.get(effort) ?? effort.charAt(0).toUpperCase() + effort.slice(1);
}

export function effortShown(model: AgentModel | undefined, effort: string | undefined): string | undefined {
  if (!model?.efforts?.length) return undefined;
  return effort ? effortLabel(effort) : t('agent.default-effort');
}

export function tokenCount(tokens: number): string {
  // From 999,500 on, rounding to thousands would give "1000k". Here 9.995 rounds to 10, and a
  // tenth of that reads "1M".
  if (tokens >= 999_500) return `${Math.round(tokens / 100_000) / 10}M`;
  return tokens >= 1000 ? `${Math.round(tokens / 1000)}k` : String(Math.round(tokens));
}
