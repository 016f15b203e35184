/** The user's computers with the folders that they share and the agents that are ready on them. */
import { randomInt } from 'node:crypto';
import type { ComputerRecord, ComputerSessionRecord } from '../../../../main/account/back-end/computers.ts';
import { linksOf } from '../../daemons/daemon-links.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';

const PAIRING_CODE_MS = 10 * 60 * 1000;
/**
 * One shared object that stands for no computer. knownComputer recognises it by identity, so it
 * must be handed on as it is and not copied.
 */
const NOWHERE: ComputerRecord = { deviceId: '', online: false };

/** A change to a file that the product AI made on a computer, and can take back once. */
export interface Checkpoint {
  /**
   * Also the task id that the daemon knows the change by, and part of the key that marks it as
   * undone.
   */
  id: string;
  path: string;
  /** The file was new, so that taking the change back deletes it. */
  deleted?: boolean;
}

export const computersRoutes = {
  'GET /agents/desktop/devices': ({ account }) => ({
    devices: account.computers,
    plans: account.plans,
    requests: account.ownRequests,
  }),
  'PATCH /agents/desktop/devices/{deviceId}': (call) => {
    changeComputer(call, call.path.deviceId, { name: call.body.name });
  },
  'DELETE /agents/desktop/devices/{deviceId}': (call) => {
    removeComputer(call, call.path.deviceId);
  },
  'PUT /agents/desktop/devices/{deviceId}/login': (call) => {
    // Binds the computer to whoever makes this call; the request can't name somebody else.
    changeComputer(call, call.path.deviceId, { boundLogin: call.person.id });
  },
  'POST /agents/desktop/devices/{deviceId}/sessions/list': (call) => {
    const { online, deviceId } = knownComputer(call, call.path.deviceId);
    if (!online) throw new Refusal(409, 'device_offline');
    // Filtered before it is cut, so that the limit counts this computer's sessions alone. Without
    // a limit, slice gives them all.
    const sessions = call.account.computerSessions.filter((session) => session.deviceId === deviceId);
    return { sessions: sessions.slice(0, call.body.limit) };
  },
  'POST /agents/desktop/devices/{deviceId}/checkpoints/undo': async (call) => {
    const { account, body } = call;
    // An unknown or absent computer is refused with an error. What can go wrong with the
    // checkpoint itself comes back as a code in an ordinary answer.
    if (!knownComputer(call, call.path.deviceId).online) throw new Refusal(409, 'device_offline');
    const checkpoint = account.checkpoints.find(({ id }) => id === body.checkpointId);
    if (!checkpoint) return { code: 'expired' };
    // The entry in made is the mark that a change was taken back. Its presence is what counts, and
    // its value is the path.
    const isUndone = account.made[`undo ${checkpoint.id}`] !== undefined;
    if (isUndone) return { code: 'already_undone' };
    const daemon = linksOf(account).get(call.path.deviceId);
    // Where no daemon is linked this gives undefined, and the undo is only recorded.
    const restored = await daemon?.undo({ taskId: checkpoint.id, restore: true });
    if (restored?.skip) return { code: 'changed_since' };
    // Marked after the daemon has answered. A file that was skipped because it had changed stays
    // unmarked, so the user can try again.
    account.made[`undo ${checkpoint.id}`] = checkpoint.path;
    return { status: 'ok', path: checkpoint.path, deleted: checkpoint.deleted };
  },
  'POST /agents/desktop/pairing-codes': ({ account, now }) => {
    // The upper bound is exclusive, so codes run from 100000 to 999999: six digits, with no
    // leading zero that a number would lose.
    const code = String(randomInt(100_000, 1_000_000));
    const expiresAt = new Date(now + PAIRING_CODE_MS).toISOString();
    account.made[pairingKey(code)] = expiresAt;
    return { code, expiresAt };
  },
  'GET /agents/desktop/open-links/{id}': ({ account, path }) => ({
    sameAccount: account.openLinks.includes(path.id),
  }),
} satisfies Partial<Routes>;

/** A computer that isn't there any more counts as one that is away. */
export function computerOf({ account }: Asked, id: string | undefined): ComputerRecord {
  // Callers can read online without first asking whether the computer exists. Those that must tell
  // the two apart use knownComputer.
  return account.computers.find(({ deviceId }) => deviceId === id) ?? NOWHERE;
}

function knownComputer(asked: Asked, id: string): ComputerRecord {
  const computer = computerOf(asked, id);
  if (computer === NOWHERE) throw new Refusal(404, 'device_not_found');
  return computer;
}

/**
 * Builds the key under which made holds a code's expiry. Whoever looks a code up must use the same
 * key.
 */
export const pairingKey = (code: string) => `pairing code ${code}`;

export function removeComputer(asked: Asked, id: string): void {
  const known = knownComputer(asked, id);
  const { account, stamp } = asked;
  account.computers = account.computers.filter((computer) => computer !== known);
  // Closed before it is deleted, because afterwards the link can't be reached from here.
  linksOf(account).get(id)?.close();
  linksOf(account).delete(id);
  // Called for its effect on the account; the moment that it gives isn't used.
  stamp();
}

export function changeComputer(asked: Asked, id: string, changes: Partial<ComputerRecord>): void {
  const known = knownComputer(asked, id);
  const { account, stamp } = asked;
  // Makes a new list with a new record instead of writing into the old one, so whoever holds the
  // earlier list still sees the earlier values.
  account.computers = account.computers.map((each) => (each === known ? { ...each, ...changes } : each));
  stamp();
}

export interface StoredComputerSession extends ComputerSessionRecord {
  deviceId: string;
}
