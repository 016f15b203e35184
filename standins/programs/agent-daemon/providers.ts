/** The agents that this computer claims to have. Those that were added count from the daemon's next start. */
import { listOf, recordOf, type StoredRecord, textsOf } from '../../../main/base/values/stored-values.ts';
import { read } from './state.ts';

const SCRIPTED = {
  available: true,
  signedIn: true,
  planMode: true,
  version: '1.0.0',
  source: 'terminal',
  models: [{ id: 'scripted', label: 'Scripted', isDefault: true, latest: true }],
};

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

export function providerRecords(): Record<string, StoredRecord> {
  const paused = textsOf(read('paused.json'));
  return Object.fromEntries(
    AGENTS.map(([name, record]) => [
      name,
      paused.includes(name) ? { ...record, available: false, availability: 'paused' } : record,
    ]),
  );
}
