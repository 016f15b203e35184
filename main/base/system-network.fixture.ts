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
}

const READER = fileURLToPath(new URL('system-certificates.ts', import.meta.url));
const asked = { way: 0, certificates: 0 };
let settings = 'DIRECT';
let tries: Promise<string>[] = [];

becomeReady();
const { look, connectionFailed } = createSystemNetwork({
  async waysOut() {
    asked.way += 1;
    // Slower than all that may fail meanwhile.
    await Promise.all(tries);
    return settings;
  },
  startReader() {
    asked.certificates += 1;
    const isBroken = asked.certificates === 1;
    return utilityProcess.fork(isBroken ? `${READER}.missing` : READER, [], { stdio: 'ignore' });
  },
});
failedConnections.add(connectionFailed);

process.on('message', async ({ waysOut = settings, wake = false, addresses = [] }: Task) => {
  settings = waysOut;
  if (wake) void look();
  tries = addresses.map(reach);
  process.send?.({ came: await Promise.all(tries), asked } satisfies Outcome);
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
