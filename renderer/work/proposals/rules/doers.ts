/** Who a proposal can be handed to. The computer is never chosen: it is the proposal's, or else this one. */
import type { AgentsComputer, AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { Doer, ProposalPlace, TodoProposal } from '../../../../main/conversation/proposals/proposals.ts';
import type { ProposalEdit } from '../../../../main/library/todos/todo-proposals.ts';
import { connectedAgents } from '../../../kit/threads/connected-agents.ts';
import { t } from '../../../kit/translator.ts';

/** The computer that the proposal names. */
export function computerOf({ where }: TodoProposal, agents: AgentsStatus): AgentsComputer | undefined {
  return where && agents.devices.find(({ deviceId }) => deviceId === where.device_id);
}

export function deviceOf({ where }: TodoProposal, agents: AgentsStatus): AgentsComputer | undefined {
  const id = where?.device_id ?? agents.thisMacId;
  return agents.devices.find(({ deviceId }) => deviceId === id);
}

export function doers(proposal: TodoProposal, agents: AgentsStatus): Doer[] {
  return [...connectedAgents(deviceOf(proposal, agents)?.providers), 'noriva'];
}

function placeFor(proposal: TodoProposal, agents: AgentsStatus): ProposalPlace | undefined {
  if (proposal.where) return proposal.where;
  const device = deviceOf(proposal, agents);
  const folder = device?.workspaces?.[0];
  return device && folder && { device_id: device.deviceId, folder_id: folder.id };
}

/** To whom a proposal goes; none for an agent that has no folder to work in. */
export function handTo(proposal: TodoProposal, by: Doer, agents: AgentsStatus): ProposalEdit | undefined {
  if (by === 'noriva') return { by };
  const where = placeFor(proposal, agents);
  return where && { by, where };
}

export function whyNot(proposal: TodoProposal, by: Doer, agents: AgentsStatus): string | undefined {
  return handTo(proposal, by, agents) ? undefined : t('proposals.who.no-folder');
}
