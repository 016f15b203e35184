/**
 * A stand-in for the agent daemon. It is paired, holds its computer and speaks to the core as the real one does; its
 * agents are a script that works in one example project, and runs no command.
 */
import { hostname } from 'node:os';
import { setTimeout } from 'node:timers/promises';
import { recordOf } from '../../../main/base/values/stored-values.ts';
import { standInAddress } from '../../services/addresses.ts';
import { PAIR_PATH, type Paired, type PairRequest } from '../../services/daemons/daemon-wire.ts';
import { run } from './long-run.ts';
import { providerRecords } from './providers.ts';
import { isHeld, remove, STATE, write } from './state.ts';

const [command, subject = '', , apiBaseUrl = ''] = process.argv.slice(2);

if (command === 'run') run();
else {
  const code = await oneShot().then(
    () => 0,
    (failure) => {
      console.error(`noriva-desktop error: ${failure instanceof Error ? failure.message : failure}`);
      return 1;
    },
  );
  // The channel to the core would keep it alive.
  process.stderr.write('', () => process.stdout.write('', () => process.exit(code)));
}

async function oneShot(): Promise<void> {
  if (command === 'sign-in' || command === 'look') {
    while (command === 'sign-in' && providerRecords()[subject]?.signedIn === false) await setTimeout(100);
    const provider = providerRecords()[subject];
    if (!provider) throw new Error(`There is no agent "${subject}" on this computer.`);
    console.log(`${command === 'look' ? 'seen' : 'signed in'}: ${JSON.stringify(provider)}`);
    return;
  }
  if (isHeld()) throw new Error('noriva-desktop is already running');
  if (command === 'pair') await pair(subject);
  else if (command === 'unpair') remove('credentials.json');
  else throw new Error(`Unknown command "${command}".`);
}

async function pair(code: string): Promise<void> {
  const asking: PairRequest = { code, name: hostname().replace(/\.local$/, ''), machine: STATE };
  const response = await fetch(standInAddress(new URL(PAIR_PATH, apiBaseUrl).href), {
    method: 'POST',
    body: JSON.stringify(asking),
  });
  const answer: Paired & { error?: unknown } = JSON.parse(await response.text());
  if (!response.ok) throw new Error(`The code was not accepted (${recordOf(answer.error).code}).`);
  // A marker that is left from the last sign-out names this same computer.
  remove('draining.json');
  write('credentials.json', { ...answer, deviceName: asking.name, apiBaseUrl });
}
