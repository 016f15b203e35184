/** The copies that the back end keeps of outputs and of the files beside them, for computers that lack the folder. */
import { createHash } from 'node:crypto';
import { posix } from 'node:path';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { downloadUrl } from '../cache/download.ts';
import { createFileCache, type FileCacheDeps } from '../cache/file-cache.ts';
import { encodePath } from '../scheme/file-address.ts';
import { notAvailable } from './output-error.ts';

const OUTPUT_CONTENT = '/outputs/content/';

export interface StoredOutputsDeps extends Pick<FileCacheDeps, 'accountId' | 'now'> {
  api: Pick<QuarroApi, 'getAgentOutputUrl' | 'downloadStream'>;
  inUserData: (name: string) => string;
}

export function createStoredOutputs({ api, inUserData, accountId, now }: StoredOutputsDeps) {
  const neighborsWanted = new Set<{ id: string; outputId: string; path: string }>();

  async function storedAddress(outputId: string): Promise<string> {
    const { state, url } = await api.getAgentOutputUrl(outputId);
    if (state !== 'stored' || !url) throw notAvailable();
    return url;
  }

  const outputCopies = createFileCache({
    root: inUserData('agent-output-cache'),
    accountId,
    now,
    download: async (outputId, destination) => downloadUrl(api, await storedAddress(outputId), destination),
  });

  const neighborCopies = createFileCache({
    root: inUserData('agent-output-neighbors'),
    accountId,
    now,
    async download(id, destination) {
      const wanted = [...neighborsWanted].find((each) => each.id === id);
      const folder = wanted && folderAddress(await storedAddress(wanted.outputId));
      if (!wanted || !folder) throw notAvailable();
      await downloadUrl(api, folder + encodePath(wanted.path), destination);
    },
  });

  /** Where the copy of the file at that path of the output's folder lies. Fails when there is none. */
  async function neighborCopy(outputId: string, path: string): Promise<string> {
    const id = createHash('sha256').update(`${outputId}\0${path}`).digest('hex');
    const wanted = { id, outputId, path };
    neighborsWanted.add(wanted);
    try {
      return (await neighborCopies.ensure({ id, name: posix.basename(path), updatedAt: outputId })).path;
    } finally {
      neighborsWanted.delete(wanted);
    }
  }

  return { outputCopies, neighborCopies, neighborCopy };
}

/** The segment after the marker grants the whole folder; the output's own path follows it. */
function folderAddress(outputAddress: string): string | undefined {
  const marker = outputAddress.indexOf(OUTPUT_CONTENT);
  const end = marker < 0 ? -1 : outputAddress.indexOf('/', marker + OUTPUT_CONTENT.length);
  return end < 0 ? undefined : outputAddress.slice(0, end + 1);
}
