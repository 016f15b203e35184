/**
 * Answers that the core keeps for the account, so that the next start of a window shows them before the network
 * answers. They are a convenience: what can't be kept or found is read as usual.
 */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';

export type KeptAnswers = BridgeObject['cache'];

/** The type is that of the key's answers, which alone are kept under it. */
export async function keptAnswer<Value>(kept: KeptAnswers, key: string): Promise<Value | undefined> {
  const answer = await kept.get(key).catch(() => undefined);
  return isAnswer(answer) ? (answer as Value) : undefined;
}

export function keepAnswer(kept: KeptAnswers, key: string, answer: unknown) {
  if (isAnswer(answer)) kept.put(key, answer).catch(() => {});
}

function isAnswer(value: unknown): boolean {
  return value !== undefined && value !== null;
}
