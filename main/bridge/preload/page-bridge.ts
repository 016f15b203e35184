/**
 * The page's side of the bridge, built from the same tables as the core's. Nothing is checked here: the core
 * checks the sender and every argument.
 */
import { isAppLanguage } from '../../../catalogs/languages.ts';
import type { BridgeObject, HourCycle } from '../tables/bridge-object.ts';
import { IpcEvent } from '../tables/events.ts';
import type { PageEvent, Request } from '../tables/operation.ts';
import { PAGE_FACTS } from '../tables/page-facts.ts';
import { IpcInvoke } from '../tables/requests.ts';

/** What the platform gives a bridge script to reach the core with. */
export interface PageChannels {
  invoke: (channel: string, ...args: unknown[]) => Promise<unknown>;
  on: (channel: string, listener: (event: unknown, ...payload: unknown[]) => void) => unknown;
  sendSync: (channel: string) => unknown;
}

/** Where a file of the page lies on this computer, as the platform knows it; empty when it lies nowhere. */
type PathFor = (file: never) => string;

const nowhere: PathFor = () => '';

export function createBridgeObject(
  channels: PageChannels,
  processArguments: readonly string[],
  pathFor = nowhere,
): BridgeObject {
  const hourCycle = hourCycleOf(processArguments);
  const language = channels.sendSync(PAGE_FACTS.language);
  const bridge = {
    language: isAppLanguage(language) ? language : 'en-US',
    firstPage: channels.sendSync(PAGE_FACTS.firstPage) === true,
    thanksgivingRegion: channels.sendSync(PAGE_FACTS.thanksgivingRegion) === true,
    ...(hourCycle && { hourCycle }),
    files: { pathFor },
  };
  addRequests(bridge, IpcInvoke, channels);
  addSubscriptions(bridge, createSubscribe(channels));
  return bridge as BridgeObject;
}

const HOUR_CYCLE_ARGUMENT = '--noriva-hour-cycle=';

function hourCycleOf(processArguments: readonly string[]): HourCycle | undefined {
  const given = processArguments
    .find((each) => each.startsWith(HOUR_CYCLE_ARGUMENT))
    ?.slice(HOUR_CYCLE_ARGUMENT.length);
  return given === 'h12' || given === 'h23' ? given : undefined;
}

type Group = Record<string, unknown>;

function addRequests(target: Group, table: object, channels: PageChannels, path = ''): void {
  for (const [name, entry] of Object.entries(table)) {
    const channel = path ? `${path}.${name}` : name;
    if (isRequest(entry)) {
      target[name] = (...args: unknown[]) =>
        channels.invoke(channel, ...declared(entry, args)).catch((failure) => {
          throw new Error(coreMessage(failure));
        });
    } else {
      addRequests(groupAt(target, name), entry, channels, channel);
    }
  }
}

function isRequest(entry: object): entry is Request {
  return 'arguments' in entry && typeof entry.arguments === 'number';
}

function declared({ arguments: length, mayEndEarly }: Request, args: unknown[]): unknown[] {
  const endsEarly = mayEndEarly && !args[length - 1];
  return Array.from({ length: endsEarly ? length - 1 : length }, (_, place) => args[place]);
}

const PLATFORM_PREFIX = /^Error invoking remote method '[^']*': (?:\w*Error: )?/;

/** The core's own words: the platform sets its own, and the class of the failure, before them. */
function coreMessage(failure: unknown): string {
  const message = failure instanceof Error ? failure.message : String(failure);
  return message.replace(PLATFORM_PREFIX, '');
}

function addSubscriptions(bridge: Group, subscribe: ReturnType<typeof createSubscribe>): void {
  for (const [channel, { path }] of Object.entries<PageEvent>(IpcEvent)) {
    const groups = path.split('.');
    const operation = groups.pop() ?? path;
    let group = bridge;
    for (const name of groups) group = groupAt(group, name);
    group[operation] = (listener: Listener) => subscribe(channel, listener);
  }
}

function groupAt(parent: Group, name: string): Group {
  parent[name] ??= {};
  return parent[name] as Group;
}

/** What an event without a payload calls, it calls with no argument. */
type Listener = (...payload: unknown[]) => void;

/** One listener of the platform for each event, however many screens follow it. */
function createSubscribe(channels: PageChannels) {
  const subscribed = new Map<string, Set<{ listener: Listener }>>();

  function entriesOf(channel: string): Set<{ listener: Listener }> {
    const known = subscribed.get(channel);
    if (known) return known;
    const entries = new Set<{ listener: Listener }>();
    subscribed.set(channel, entries);
    channels.on(channel, (_event, ...payload) => {
      for (const { listener } of [...entries]) listener(...payload);
    });
    return entries;
  }

  return (channel: string, listener: Listener) => {
    const entry = { listener };
    const entries = entriesOf(channel);
    entries.add(entry);
    return () => {
      entries.delete(entry);
    };
  };
}
