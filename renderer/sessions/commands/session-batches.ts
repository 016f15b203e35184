/** Changes to any number of sessions, in requests that each carry as many as one may. */
import { inBatches } from '../../../main/base/values/batches.ts';
import { MAX_DELETE, MAX_TAG_ITEMS } from '../../../main/bridge/limits.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { TagChange } from '../../../main/library/records/tags.ts';

type Library = BridgeObject['library'];

/** All at once, so that all rows leave at once. A request that fails has deleted none of its sessions. */
export async function deleteSessions(
  library: Pick<Library, 'deleteSessions'>,
  ids: readonly string[],
): Promise<{ gone: string[]; failed: number }> {
  const outcomes = await Promise.allSettled(
    inBatches(ids, MAX_DELETE).map((batch) => library.deleteSessions(batch)),
  );
  const gone = outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' ? outcome.value.gone : []));
  return { gone, failed: ids.length - gone.length };
}

/** Answers how many had no room for a tag. */
export async function tagSessions(
  library: Pick<Library, 'tagSessions'>,
  ids: readonly string[],
  change: TagChange,
): Promise<number> {
  const outcomes = await Promise.all(
    inBatches(ids, MAX_TAG_ITEMS).map((batch) => library.tagSessions(batch, change)),
  );
  return outcomes.reduce((sum, { full }) => sum + full, 0);
}

export async function pinSessions(
  library: Pick<Library, 'pinSessions'>,
  ids: readonly string[],
  pinned: boolean,
): Promise<void> {
  await Promise.all(inBatches(ids, MAX_TAG_ITEMS).map((batch) => library.pinSessions(batch, pinned)));
}
