/** The part of the core that connects, run by a Node that can follow the system's settings, for a test to command. */
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import type WebSocket from 'ws';
import { becomeReady } from '../../standins/desktop/application/refusals.ts';
import { utilityProcess } from '../../standins/desktop/application/utility-process.ts';
import { network } from './network.ts';
import { createSystemNetwork, failedConnections } from './system-network.ts';
import { recordOf } from './values/stored-values.ts';

export interface Task {
  /** Starts with the proxy of the run before. */
  start?: [proxy: string, apiUrl: string];
  /** What the system's settings say from now on. */
  waysOut?: string;
  /** Wakes the computer up. */
  wake?: boolean;
  /** To be reached, all at once. */
  addresses?: string[];
}

export interface Outcome {
  /** For each address "reached", or the code of the failure. */
  came: string[];
  /** How often the system has been asked. */
  asked: { way: number; certificates: number };
  /** For the next run. */
  kept?: string;
}

const READER = fileURLToPath(new URL('system-certificates.ts', import.meta.url));
const asked = { way: 0, certificates: 0 };
let settings = 'DIRECT';
let tries: Promise<string>[] = [];
let kept: string | undefined;

becomeReady();
const { look, startWith, connectionFailed } = createSystemNetwork({
  async waysOut() {
    asked.way += 1;
    // What is to be reached comes with the same task.
    await undefined;
    // Slower than all that may fail meanwhile.
    await Promise.all(tries);
    return settings;
  },
  startReader() {
    asked.certificates += 1;
    const isBroken = asked.certificates === 1;
    return utilityProcess.fork(isBroken ? `${READER}.missing` : READER, [], { stdio: 'ignore' });
  },
  keepProxy(found) {
    kept = found;
    throw new Error('The disk is full.');
  },
});
failedConnections.add(connectionFailed);

process.on('message', async ({ waysOut = settings, start, wake = false, addresses = [] }: Task) => {
  settings = waysOut;
  if (start) startWith(...start);
  if (wake) void look();
  tries = addresses.map(reach);
  process.send?.({ came: await Promise.all(tries), asked, kept } satisfies Outcome);
});

async function reach(address: string): Promise<string> {
  try {
    if (address.startsWith('http')) await (await network.fetch(address)).text();
    else await openAndClose(network.connect(address));
    return 'reached';
  } catch (failure) {
    const { cause, code } = recordOf(failure);
    return String(recordOf(cause).code ?? code);
  }
}

async function openAndClose(socket: WebSocket): Promise<void> {
  await once(socket, 'open');
  socket.terminate();
}
