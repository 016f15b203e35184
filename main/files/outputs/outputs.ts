/**
 * The files that agents made, for whichever computer their conversation is opened on. A page gets an address for one
 * from `prepare`; what a read of that address yields is decided anew at every read, since the agent may have written
 * over the file meanwhile.
 */
import { posix } from 'node:path';
import { t } from '../../../catalogs/app-language.ts';
import { outputKind } from '../../conversation/files/conversation-files.ts';
import type { OutputInfo, OutputInfos, OutputPlace, PreparedOutput } from '../output-info.ts';
import { cacheAddress } from '../scheme/file-address.ts';
import type { FileLookup } from '../scheme/file-protocol.ts';
import type { LocalCopy } from '../service/files-service.ts';
import { createSummaries } from '../summaries/summaries.ts';
import { besideOf, type Neighbor, type NeighborCopy } from './neighbors.ts';
import { createOutputActions, type OutputActions, type OutputActionsDeps } from './output-actions.ts';
import { OutputError } from './output-error.ts';
import { createOutputSources, type OutputSourcesDeps, outputIn, sizeOf } from './output-sources.ts';

const MAX_OUTPUT_IDS = 200;
const UNAVAILABLE: PreparedOutput = { ok: false, reason: 'unavailable' };
const GONE: PreparedOutput = { ok: false, reason: 'gone' };

export interface OutputsDeps extends OutputSourcesDeps, OutputActionsDeps {
  neighborCopy: NeighborCopy;
}

export interface Outputs extends OutputActions {
  /** At sign-out: no address that was handed out serves any more. */
  reset: () => void;
  info: (sessionId: string, outputIds: readonly string[]) => Promise<OutputInfos>;
  prepare: (sessionId: string, outputId: string) => Promise<PreparedOutput>;
  lookup: FileLookup;
  /** `place` is its path in the shared folder. */
  source: (sessionId: string, outputId: string) => Promise<LocalCopy & { place: string }>;
  beside: (sessionId: string, outputId: string, path: string) => Promise<Neighbor | undefined>;
  opened: (sessionId: string, outputId: string, place: OutputPlace) => Promise<void>;
}

/** Without a root, the folder is never read for it. */
interface OutputGrant {
  sessionId: string;
  root?: string;
}

export function createOutputs(deps: OutputsDeps): Outputs {
  const sources = createOutputSources(deps);
  const summaries = createSummaries();
  const grants = new Map<string, OutputGrant>();
  const seenInline = new Set<string>();
  let signIns = 0;

  async function info(sessionId: string, outputIds: readonly string[]): Promise<OutputInfos> {
    if (outputIds.length > MAX_OUTPUT_IDS) throw new OutputError(t('files.made.too-many'));
    const read = await sources.conversationOf(sessionId);
    const root = await sources.folderOf(read);
    const outputs = new Map(read?.outputs.toReversed().map((output) => [output.id, output]));
    const infos: Record<string, OutputInfo> = {};
    // One at a time, since a summary may read megabytes.
    for (const output of outputIds.flatMap((id) => outputs.get(id) ?? [])) {
      const source = await sources.sourceFor(sessionId, output, root);
      infos[output.id] =
        source.from === 'folder'
          ? { here: 'local', ...(await summaries.peek(output, source.file)) }
          : { here: source.gone ? 'gone' : 'elsewhere' };
    }
    return infos;
  }

  async function prepare(sessionId: string, outputId: string): Promise<PreparedOutput> {
    const begun = signIns;
    const source = await sources.resolve(sessionId, outputId);
    if (signIns !== begun) return UNAVAILABLE;
    grants.set(outputId, { sessionId, root: source.from === 'folder' ? source.root : undefined });
    const isGone = source.from === 'stored' && source.gone;
    if (isGone && source.output.state !== 'stored') return GONE;
    try {
      await sources.bytesOf(source);
      return { ok: true, url: cacheAddress(outputId, source.output.path), size: sizeOf(source) };
    } catch (failure) {
      if (signIns !== begun) return UNAVAILABLE;
      if (!(failure instanceof OutputError)) throw failure;
      return isGone ? GONE : UNAVAILABLE;
    }
  }

  const lookup: FileLookup = async (outputId, path) => {
    const grant = grants.get(outputId);
    const output = grant && sources.recorded(grant.sessionId).find(({ id }) => id === outputId);
    const source = grant && output && (await sources.sourceFor(grant.sessionId, output, grant.root));
    if (grant && path !== '' && path !== output?.path && path !== output?.name) {
      const neighbor = source && (await besideOf(source, path, deps.neighborCopy));
      return neighbor ? { path: neighbor.real, name: posix.basename(path), mimeType: neighbor.type } : false;
    }
    if (source?.from === 'folder') {
      const { name, mime: mimeType } = source.output;
      return { path: source.file.real, name, mimeType };
    }
    return source?.gone ? undefined : deps.copies.lookup(outputId);
  };

  return {
    reset() {
      signIns += 1;
      grants.clear();
      sources.forget();
      summaries.forget();
      seenInline.clear();
    },
    info,
    prepare,
    lookup,
    async source(sessionId, outputId) {
      const source = await sources.resolve(sessionId, outputId);
      const { name, path: place } = source.output;
      return { path: await sources.bytesOf(source), name, size: sizeOf(source), place };
    },
    beside: async (sessionId, outputId, path) =>
      besideOf(await sources.resolve(sessionId, outputId), path, deps.neighborCopy),
    ...createOutputActions(sources, deps),
    async opened(sessionId, outputId, place) {
      const isCounted = () => place === 'inline' && seenInline.has(outputId);
      if (isCounted()) return;
      const output = outputIn(await sources.conversationOf(sessionId), outputId);
      if (isCounted()) return;
      if (place === 'inline') seenInline.add(outputId);
      deps.record({ type: outputKind(output), where: place });
    },
  };
}
