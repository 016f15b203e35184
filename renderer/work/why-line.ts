/*
 * Turns the recorded basis for choosing an agent into a translated sentence that names the agent.
 */
import type { TextKey } from '../../catalogs/translator.ts';
import { t } from '../kit/translator.ts';

const WHY: ReadonlyMap<string | undefined, TextKey> = new Map([
  ['memory', 'work.plan.why.memory'],
  ['named', 'work.plan.why.named'],
  ['recommendation', 'work.plan.why.recommendation'],
  ['only_ready', 'work.plan.why.only-ready'],
  ['picked', 'work.plan.why.picked'],
] as const);

/** Why a plan's step or a proposal goes to this agent. */
export function whyLine({ basis, agent }: { basis?: string; agent: string }): string | undefined {
  // A missing or unlisted basis finds no key, and the caller gets undefined instead of a line.
  const key = WHY.get(basis);
  return key && t(key, { agent });
}
