/** The daemon's connection to the back end. What it has to report waits through an outage, in order. */
import WebSocket from 'ws';
import { standInAddress } from '../../services/addresses.ts';
import {
  type FromDaemon,
  LINK_PATH,
  type Paired,
  type ToDaemon,
} from '../../services/daemons/daemon-wire.ts';

const REDIAL_MS = 500;

export interface Credentials extends Paired {
  deviceName: string;
  apiBaseUrl: string;
}

export interface BackEndListener {
  hear: (message: ToDaemon) => void;
  /** It was opened or lost. */
  onChange: () => void;
  /** The account doesn't know this computer any more. */
  onRevoked: () => void;
}

export function linkToBackEnd({ apiBaseUrl, deviceToken }: Credentials, listener: BackEndListener) {
  // Only the leading "http" is replaced, so https becomes wss and http becomes ws.
  const address = standInAddress(new URL(LINK_PATH, apiBaseUrl).href.replace(/^http/, 'ws'));
  const unsent: FromDaemon[] = [];
  let open: WebSocket | undefined;

  function dial(): void {
    const socket = new WebSocket(address, { headers: { authorization: `Bearer ${deviceToken}` } });
    socket.on('unexpected-response', (_request, { statusCode }) => {
      // Only a 401 counts as revoked. With a handler for this event the library leaves the request
      // to us, so it is terminated here, and the close that follows dials again.
      if (statusCode === 401) listener.onRevoked();
      socket.terminate();
    });
    socket.on('open', () => {
      open = socket;
      // The socket has to be stored in open before this, or report would put the messages straight
      // back in the list. They also go out before onChange, so the listener finds none waiting.
      for (const message of unsent.splice(0)) report(message);
      listener.onChange();
    });
    socket.on('message', (message) => listener.hear(JSON.parse(String(message))));
    // An error without a handler would be thrown and end the process. The close event after it
    // does the work.
    socket.on('error', () => undefined);
    socket.on('close', () => {
      open = undefined;
      listener.onChange();
      // A failed attempt closes too, so dialling goes on for as long as the process lives.
      setTimeout(dial, REDIAL_MS);
    });
  }

  function report(message: FromDaemon): void {
    if (open) open.send(JSON.stringify(message));
    else unsent.push(message);
  }

  dial();
  return { report, isOpen: () => open !== undefined, unsent: () => unsent.length };
}
