import type { AgentsStatus } from '../../../main/agents/computer/agents-status.ts';

/** The name of a computer; this one's, unless another is meant. */
export function computerName(agents: AgentsStatus, deviceId = agents.thisMacId): string | undefined {
  return agents.devices.find((device) => device.deviceId === deviceId)?.name;
}
