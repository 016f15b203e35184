/** The agents that this computer claims to have. Those that were added count from the daemon's next start. */
import { listOf, recordOf, type StoredRecord, textsOf } from '../../../main/base/values/stored-values.ts';
import { read } from './state.ts';

const SCRIPTED = {
  available: true,
  signedIn: true,
  planMode: true,
  version: '1.0.0',
  source: 'terminal',
  models: [
    { id: 'scripted', label: 'Scripted', isDefault: true, latest: true },
    {
      id: 'rehearsed',
      label: 'Rehearsed',
      latest: true,
      efforts: ['low', 'medium', 'high'],
      defaultEffort: 'medium',
    },
    { id: 'improvised', label: 'Improvised', efforts: ['low', 'high'] },
  ],
};

/**
 * This list is built once, when the module loads. If a name is in both files, the later entry,
 * with builtIn, wins in providerRecords.
 */
const AGENTS: [name: string, record: StoredRecord][] = [
  ['claude', SCRIPTED],
  ['codex', SCRIPTED],
  ...listOf(read('acp.json')).map((agent): [string, StoredRecord] => [
    `acp:${recordOf(agent).name}`,
    SCRIPTED,
  ]),
  ...textsOf(read('acp-catalog.json')).map((name): [string, StoredRecord] => [
    `acp:${name}`,
    { ...SCRIPTED, builtIn: true },
  ]),
];

/**
 * Kept in memory only, so a restart forgets the limits.
 */
const limits = new Map<string, { resetsAt: string }>();

/** An agent that ran into its usage limit is over it with its next turn. */
export function setLimit(provider: string, resetsAt: number | undefined): void {
  // The time comes in milliseconds since 1970 and is kept as ISO text; undefined lifts the limit.
  if (resetsAt === undefined) limits.delete(provider);
  else limits.set(provider, { resetsAt: new Date(resetsAt).toISOString() });
}

export function providerRecords(): Record<string, StoredRecord> {
  // These three are read anew at each call, unlike the list of agents. The sign-in command relies
  // on that: it calls this again and again until the agent is no longer signed out.
  const paused = textsOf(read('paused.json'));
  const missing = textsOf(read('missing.json'));
  const signedOut = textsOf(read('signed-out.json'));
  // The first match counts, so an agent that is both paused and missing is shown as paused. A
  // limit shows only on an agent that is none of the three.
  function standing(name: string): StoredRecord {
    if (paused.includes(name)) return { available: false, availability: 'paused' };
    if (missing.includes(name)) return { available: false, availability: 'not_installed' };
    if (signedOut.includes(name)) return { available: false, signedIn: false };
    return { limit: limits.get(name) };
  }
  // The standing is spread last, so that its available: false replaces the true of the scripted
  // record.
  return Object.fromEntries(AGENTS.map(([name, record]) => [name, { ...record, ...standing(name) }]));
}
