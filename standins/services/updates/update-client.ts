/** Stands in for the module of this name, so that a development run can look for updates without the real feed. */
import { app } from 'electron';
import type { UpdateClient } from '../../../main/shell/updates/update-client.ts';
import { network } from '../network.ts';

export type { UpdateClient };

export async function updateClient(): Promise<UpdateClient> {
  const { createUpdateFeedClient } = await import('./update-feed-client.ts');
  return createUpdateFeedClient(
    {
      version: app.getVersion(),
      userDataPath: app.getPath('userData'),
      quit: () => app.quit(),
      relaunch: () => app.relaunch(),
    },
    network.fetch,
  );
}
