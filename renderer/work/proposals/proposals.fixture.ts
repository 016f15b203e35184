/** A small proposal and the computer that it names. */
import type { AgentsComputer, AgentsStatus } from '../../../main/agents/computer/agents-status.ts';
import { proposal as stored } from '../../../main/conversation/proposals/proposal.fixture.ts';
import type { TodoProposal } from '../../../main/conversation/proposals/proposals.ts';

/** Claude does it, in the folder "Tides" on "Studio". */
export function proposal(fields: Partial<TodoProposal> = {}): TodoProposal {
  return { ...stored, by: 'claude', mode: 'do', ...fields };
}

export const NORIVA = { by: 'noriva', where: undefined } as const;

export function agents(computer: Partial<AgentsComputer> = {}): AgentsStatus {
  const workspaces = [{ id: 'work', label: 'Tides' }];
  const devices = [{ deviceId: 'mac', name: 'Studio', online: true, workspaces, ...computer }];
  return { state: 'ready', thisMacId: 'mac', providers: null, devices };
}
