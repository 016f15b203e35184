/** A computer as the back end lists it, read into what pages and services know of it. */
import type { ComputerRecord } from '../../account/back-end/computers.ts';
import { instantOf } from '../../base/values/instants.ts';
import {
  booleanOf,
  filledText,
  flagOf,
  isRecord,
  isTexts,
  listOf,
  mapOf,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
  textsOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';
import { isAcpProvider } from '../../conversation/threads/agent-providers.ts';
import { type AgentAvailability, type Availabilities, PROVIDER_SOURCES } from './agent-availability.ts';
import type {
  AgentModel,
  AgentsComputer,
  AgentUsage,
  UsageLimit,
  UsageWindow,
  Workspace,
} from './agents-status.ts';

/** The agents of which every computer says something, if only that they aren't there. */
const PROVIDERS = ['claude', 'codex'];
/**
 * For rows of the list, where `paused` rests on the record alone.
 */
const NONE_PAUSED: ReadonlySet<string> = new Set();

/**
 * Nothing in the record is taken on trust: each field passes a reader that checks its type, so a
 * malformed one can't spoil the rest of the row.
 */
export function deviceOf(device: ComputerRecord): AgentsComputer {
  const agents = agentsOf(device);
  // Turns the nesting inside out, one table for each field: what the record holds as
  // `providers.codex.models` becomes `models.codex`.
  const byAgent = <Value>(read: (agent: StoredRecord) => Value | undefined) =>
    mapOf(Object.fromEntries(agents), (agent) => read(recordOf(agent)));
  const workspaces = readAll(device.workspaces, workspaceOf);
  // A single folder is the choice by itself; otherwise one must be marked as default. Two folders
  // without a default leave no choice, and so does an empty list.
  const hasNoChoice = workspaces.length !== 1 && !workspaces.some((folder) => folder.default);

  // A record whose `workspaces` is no list isn't flagged as needing a folder, since nothing is
  // known of its folders. In the same way `providers` stays out when the record has none, where
  // `providersOf` would report the fixed agents as unavailable.
  return present<AgentsComputer>({
    deviceId: device.deviceId,
    name: textOf(device.name) ?? '',
    platform: textOf(device.platform),
    undoAgents: isTexts(device.undoAgents) ? device.undoAgents : undefined,
    online: device.online === true,
    lastSeenAt: textOf(device.lastSeenAt),
    asleep: flagOf(device.asleep),
    signingOut: flagOf(device.signingOut),
    needsFolder: flagOf(Array.isArray(device.workspaces) && hasNoChoice),
    workspaces: unlessEmpty(workspaces),
    models: byAgent(({ models }) => unlessEmpty(readAll(models, modelOf))),
    limits: byAgent(({ limit }) => limitOf(limit)),
    modelLimits: byAgent(({ limits }) => mapOf(limits, limitOf)),
    usage: byAgent(({ usage }) => usageOf(usage)),
    tools: byAgent(({ tools }) => unlessEmpty([...listOf(recordOf(tools).mcp)])),
    providers: isRecord(device.providers) ? providersOf(device, NONE_PAUSED) : undefined,
  });
}

/** `paused` are those that were paused on that computer, where the back end may not have heard of it yet. */
export function providersOf(device: ComputerRecord, paused: ReadonlySet<string>): Availabilities {
  // A pause is matched by the agent's name. As `agentsOf` starts from the fixed names, even a
  // record without providers yields entries for `claude` and `codex`, with `available` false.
  return Object.fromEntries(
    agentsOf(device).map(([name, agent]) => [name, availability(agent, paused.has(name))]),
  );
}

/**
 * The fixed agents come first, then those keys of the record that `isAcpProvider` accepts; other
 * keys are dropped. A fixed agent that the record lacks is read as a record too, so that callers
 * can take fields from it unchecked.
 */
function agentsOf(device: ComputerRecord): [name: string, agent: StoredRecord][] {
  const providers = recordOf(device.providers);
  const names = [...PROVIDERS, ...Object.keys(providers).filter(isAcpProvider)];
  return names.map((name) => [name, recordOf(providers[name])]);
}

/**
 * Splits the one word in `availability` into separate flags. `signed_out` wins over a `signedIn`
 * of true, and a pause counts when either side reports it: a name missing from the paused set
 * doesn't lift the pause that the back end reports.
 */
function availability(agent: StoredRecord, pausedHere: boolean): AgentAvailability {
  return present<AgentAvailability>({
    available: agent.available === true,
    planMode: flagOf(Boolean(agent.planMode)),
    paused: flagOf(pausedHere || agent.availability === 'paused'),
    signedIn: agent.availability === 'signed_out' ? false : booleanOf(agent.signedIn),
    missing: flagOf(agent.availability === 'not_installed'),
    version: filledText(agent.version),
    source: oneOf(PROVIDER_SOURCES, agent.source),
    reason: filledText(agent.reason),
    appSignedIn: flagOf(agent.appSignedIn),
    appInstalled: flagOf(agent.appInstalled),
    builtIn: flagOf(agent.builtIn),
  });
}

function workspaceOf(value: unknown): Workspace | undefined {
  const { id, label, default: isDefault } = recordOf(value);
  // Without an id a folder can't be referred to, so it is dropped, while a missing label only
  // becomes empty text.
  if (typeof id !== 'string') return undefined;
  return present({ id, label: textOf(label) ?? '', default: flagOf(isDefault) });
}

function modelOf(value: unknown): AgentModel | undefined {
  const { id, label, isDefault, latest, efforts, defaultEffort, limitKey } = recordOf(value);
  // The id is required here too, but it also stands in for a missing label.
  if (typeof id !== 'string') return undefined;
  return present<AgentModel>({
    id,
    label: textOf(label) ?? id,
    isDefault: flagOf(isDefault),
    latest: flagOf(latest),
    efforts: unlessEmpty(textsOf(efforts)),
    defaultEffort: filledText(defaultEffort),
    limitKey: filledText(limitKey),
  });
}

function limitOf(value: unknown): UsageLimit | undefined {
  // A record without a readable time is still a limit, one whose end is unknown. Only a value that
  // is no record means that there is no limit.
  return isRecord(value) ? present({ resetsAt: instantOf(value.resetsAt) }) : undefined;
}

function usageOf(value: unknown): AgentUsage | undefined {
  // Usage without one readable window is left out as a whole, even where it names a plan.
  const windows = unlessEmpty(readAll(recordOf(value).windows, windowOf));
  return windows && present({ plan: textOf(recordOf(value).plan), windows });
}

function windowOf(value: unknown): UsageWindow | undefined {
  const { resetsAt, scope, ...figures } = recordOf(value);
  const minutes = numberOf(figures.minutes);
  const percent = numberOf(figures.percent);
  // Compared with undefined because 0 is a real figure: a window of 300 minutes at 0 percent is
  // kept.
  if (minutes === undefined || percent === undefined) return undefined;
  return present({ minutes, percent, resetsAt: instantOf(resetsAt), scope: textOf(scope) });
}
