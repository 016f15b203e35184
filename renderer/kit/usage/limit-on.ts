import type { AgentsComputer, UsageLimit } from '../../../main/agents/computer/agents-status.ts';

/** A model with an allowance of its own is bound by that alone. */
export function limitOn(device: AgentsComputer, provider: string, model?: string): UsageLimit | undefined {
  const entry = device.models?.[provider]?.find(({ id, isDefault }) => (model ? id === model : isDefault));
  const byKey = device.modelLimits?.[provider];
  return entry?.limitKey && byKey ? byKey[entry.limitKey] : device.limits?.[provider];
}
