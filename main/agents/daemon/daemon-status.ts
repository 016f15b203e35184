/** The daemon's account of itself. An entry that can't be read leaves its list, and the rest still counts. */
import {
  booleanOf,
  flagOf,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  textOf,
} from '../../base/values/stored-values.ts';
import { parseRequest } from '../../conversation/events/agent-request.ts';
import { type AgentAvailability, PROVIDER_SOURCES } from '../computer/agent-availability.ts';
import type { LocalRequest, RingHolder, StandingGrant } from './core-status.ts';

/**
 * What the daemon can tell about one agent. The three fields left out are not read from its
 * message, so they have to come from elsewhere.
 */
export type ProviderInfo = Omit<AgentAvailability, 'planMode' | 'appSignedIn' | 'appInstalled'>;

/**
 * The daemon names a workspace by id where a `StandingGrant` has a folder. The path for that id is
 * in `workspaces` of the same status.
 */
export type Grant = Omit<StandingGrant, 'folder'> & { workspaceId: string };

export interface DaemonStatus {
  /** To the back end. */
  connected: boolean;
  /** Turns. */
  running: number;
  /** Events that the back end doesn't have yet. */
  unsent: number;
  providers: { claude: ProviderInfo; codex: ProviderInfo };
  workspaces: { id: string; path: string }[];
  requests: LocalRequest[];
  grants: Grant[];
  ring?: RingHolder;
}

const GRANT_KINDS = ['rule', 'conversation', 'scope', 'sessions'] as const;

/**
 * Only the type and a boolean `connected` decide whether the message counts at all. Everything
 * else falls back by itself: a `running` of '2' is no number and becomes 0, while an `unsent` of 4
 * beside it is kept.
 */
export function daemonStatusOf(message: unknown): DaemonStatus | undefined {
  const { type, status } = recordOf(message);
  const { connected, running, unsent, providers, workspaces, requests, grants, ring } = recordOf(status);
  if (type !== 'status' || typeof connected !== 'boolean') return undefined;
  const { claude, codex } = recordOf(providers);
  return present<DaemonStatus>({
    connected,
    running: numberOf(running) ?? 0,
    unsent: numberOf(unsent) ?? 0,
    providers: { claude: providerOf(claude), codex: providerOf(codex) },
    workspaces: readAll(workspaces, workspaceOf),
    requests: readAll(requests, localRequestOf),
    grants: readAll(grants, grantOf),
    ring: ringHolderOf(ring),
  });
}

/**
 * Takes undefined too, for an agent that the daemon doesn't mention: that one is simply not
 * available. An availability of 'signed_out' overrules `signedIn`, so the two together with
 * `signedIn: true` give false.
 */
export function providerOf(value: unknown): ProviderInfo {
  const { available, availability, signedIn, version, reason, builtIn, source } = recordOf(value);
  return present<ProviderInfo>({
    available: available === true,
    paused: flagOf(availability === 'paused'),
    missing: flagOf(availability === 'not_installed'),
    signedIn: availability === 'signed_out' ? false : booleanOf(signedIn),
    version: textOf(version),
    reason: textOf(reason),
    builtIn: flagOf(builtIn),
    source: oneOf(PROVIDER_SOURCES, source),
  });
}

export function ringHolderOf(value: unknown): RingHolder | undefined {
  const { holder, you, epoch } = recordOf(value);
  if (typeof you !== 'boolean' || typeof epoch !== 'number') return undefined;
  // Nobody holding the ring is a valid state with its own epoch, so it is kept apart from a ring
  // that can't be read.
  if (holder === null || holder === undefined) return { holder: null, you, epoch };
  // A holder without a name or device id drops the whole ring. Reporting it as held by nobody
  // would be a false statement.
  const { deviceId, name } = recordOf(holder);
  if (typeof deviceId !== 'string' || typeof name !== 'string') return undefined;
  return { holder: { deviceId, name }, you, epoch };
}

/**
 * Id, workspace, kind and time are required, and a kind outside `GRANT_KINDS` drops the grant. The
 * conversation and the text may be absent.
 */
export function grantOf(value: unknown): Grant | undefined {
  // The rest is only there to read `kind`. The result is built field by field, so an unknown field
  // of the message doesn't get through.
  const { id, workspaceId, createdAt, conversationId, text, ...grant } = recordOf(value);
  const kind = oneOf(GRANT_KINDS, grant.kind);
  if (typeof id !== 'string' || typeof workspaceId !== 'string') return undefined;
  if (!kind || typeof createdAt !== 'number') return undefined;
  return present<Grant>({
    id,
    kind,
    workspaceId,
    createdAt,
    conversationId: textOf(conversationId),
    text: textOf(text),
  });
}

function workspaceOf(value: unknown): DaemonStatus['workspaces'][number] | undefined {
  const { id, path } = recordOf(value);
  return typeof id === 'string' && typeof path === 'string' ? { id, path } : undefined;
}

function localRequestOf(value: unknown): LocalRequest | undefined {
  const request = parseRequest(recordOf(value).request);
  return request && { request };
}
