/**
 * The daemons that are connected right now. A computer that was paired has its turns done by its daemon; the others
 * of the example account are only played.
 */
import type { ComputerRecord } from '../../../main/account/back-end/computers.ts';
import { agentOf } from '../../../main/conversation/threads/agent-info.ts';
import type { AccountRecords } from '../back-end/account-records.ts';
import type { Restored, Task, ToDaemon, UndoCall } from './daemon-wire.ts';

export interface DaemonLink {
  tell: (message: ToDaemon) => void;
  undo: (call: UndoCall) => Promise<Restored>;
  close: () => void;
}

/** Beside the accounts and not in them, since connections are not kept between two runs. */
const links = new WeakMap<AccountRecords, Map<string, DaemonLink>>();

export function linksOf(account: AccountRecords): Map<string, DaemonLink> {
  const own = links.get(account) ?? new Map();
  links.set(account, own);
  return own;
}

export function isPaired(computer: ComputerRecord): boolean {
  return computer.tokenHash !== undefined;
}

/** The daemon that a conversation's turns go to. */
export function daemonOf(account: AccountRecords, sessionId: string): DaemonLink | undefined {
  return linksOf(account).get(agentIn(account, sessionId)?.deviceId ?? '');
}

/** Tells every daemon the turn that is first in each of its conversations. */
export function handOutWork(account: AccountRecords): void {
  const first = account.turns.filter(
    (turn, place, all) => all.findIndex(({ sessionId }) => sessionId === turn.sessionId) === place,
  );
  for (const [deviceId, link] of linksOf(account)) {
    const tasks = first.flatMap(({ id, sessionId, text = '', mode, isBegun }): Task | [] => {
      const agent = agentIn(account, sessionId);
      if (agent?.deviceId !== deviceId) return [];
      const { provider, workspaceId = '', providerThreadId: threadId = sessionId, model, effort } = agent;
      return { id, sessionId, provider, workspaceId, threadId, text, mode, model, effort, isBegun };
    });
    link.tell({ type: 'work', tasks });
  }
}

function agentIn(account: AccountRecords, sessionId: string) {
  return agentOf(account.sessions.find(({ id }) => id === sessionId));
}
