/** Stands in for the module of this name, so that a development run can look for updates without the real feed. */
import { app } from 'electron';
import type { UpdateClient } from '../../../main/shell/updates/update-client.ts';
import { network } from '../network.ts';
import { createUpdateFeedClient } from './update-feed-client.ts';

export type { UpdateClient };

let client: UpdateClient | undefined;

export function updateClient(): UpdateClient {
  client ??= createUpdateFeedClient(
    {
      version: app.getVersion(),
      userDataPath: app.getPath('userData'),
      quit: () => app.quit(),
      relaunch: () => app.relaunch(),
    },
    network.fetch,
  );
  return client;
}
