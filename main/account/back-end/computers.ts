/** The user's computers, on which agents work. */
import type { OwnRequest } from '../../agents/computer/agents-status.ts';
import type { PlanRecord } from '../../agents/messages/plan-record.ts';
import {
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';
import { parseRequest } from '../../conversation/events/agent-request.ts';
import { del, get, given, nothing, patch, post, put, whole } from './operation.ts';

/** A computer as the back end lists it. */
export interface ComputerRecord extends StoredRecord {
  deviceId: string;
  workspaces?: (StoredRecord & { id: string; label: string; default?: boolean })[];
}

interface FleetAnswer {
  devices: ComputerRecord[];
  plans?: PlanRecord[] | null;
  requests?: unknown;
}

/** A session that an agent keeps on a computer, whether it began here or in the agent's own application. */
export interface ComputerSessionRecord extends StoredRecord {
  provider: string;
  threadId: string;
  /** Milliseconds. */
  lastActive: number;
}

export const computers = {
  /** The account's computers with the plans under way, and what the product's own AI waits to be told. */
  readDesktopFleet: get(
    '/agents/desktop/devices',
    () => ({}),
    ({ devices, plans, requests }: FleetAnswer) => ({
      devices,
      plans: plans ?? [],
      ...given({ ownRequests: unlessEmpty(readAll(requests, ownRequest)) }),
    }),
  ),
  listDesktopDevices: get(
    '/agents/desktop/devices',
    () => ({}),
    ({ devices }: FleetAnswer) => devices,
  ),
  renameDesktopDevice: patch(
    '/agents/desktop/devices/{deviceId}',
    (deviceId: string, name: string) => ({ path: { deviceId }, body: { name } }),
    nothing,
  ),
  revokeDesktopDevice: del(
    '/agents/desktop/devices/{deviceId}',
    (deviceId: string) => ({ path: { deviceId } }),
    nothing,
  ),
  /** Tells the back end that this sign-in is the one of that computer's agents. */
  bindDesktopLogin: put(
    '/agents/desktop/devices/{deviceId}/login',
    (deviceId: string, deviceToken: string) => ({ path: { deviceId }, body: { deviceToken } }),
    nothing,
  ),
  listComputerSessions: post(
    '/agents/desktop/devices/{deviceId}/sessions/list',
    (deviceId: string, limit: number) => ({ path: { deviceId }, body: { limit } }),
    whole<{ sessions: ComputerSessionRecord[] }>,
  ),
  undoComputerChange: post(
    '/agents/desktop/devices/{deviceId}/checkpoints/undo',
    (deviceId: string, sessionId: string, checkpointId: string) => ({
      path: { deviceId },
      body: { sessionId, checkpointId },
    }),
    whole<{ status: 'ok'; deleted?: boolean; path?: string } | { status?: undefined; code: string }>,
  ),
  createPairingCode: post(
    '/agents/desktop/pairing-codes',
    (automatic?: boolean) => ({ query: given({ automatic: automatic && '1' }) }),
    whole<{ code: string; expiresAt: string }>,
  ),
  /** Whether a link that was opened here belongs to the signed-in account. */
  compareOpenLink: get(
    '/agents/desktop/open-links/{id}',
    (id: string) => ({ path: { id } }),
    whole<{ sameAccount: boolean }>,
  ),
};

function ownRequest(entry: unknown): OwnRequest | undefined {
  const { provider, request, deviceName } = recordOf(entry);
  const parsed = provider === 'noriva' ? parseRequest(request) : undefined;
  return parsed && { request: parsed, computer: textOf(deviceName) ?? '' };
}
