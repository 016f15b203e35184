import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { SessionDetail } from '../../../main/library/records/session-detail.ts';
import type { TranscriptPage, TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';

export const EXPORT_ATTEMPTS = 3;

/** A whole transcript. It comes in pages, which only fit together while nobody changes it. */
export async function allTurns(
  { library }: BridgeObject,
  { session, transcript }: Pick<SessionDetail, 'session' | 'transcript'>,
): Promise<TranscriptTurn[]> {
  let first = transcript;
  for (let attempt = 1; attempt <= EXPORT_ATTEMPTS; attempt++) {
    if (attempt > 1) first = (await library.getSession(session.id)).transcript;
    const turns = await turnsFrom(first, (cursor) => library.getTranscriptPage(session.id, cursor));
    if (turns) return turns;
  }
  throw new Error('The transcript kept changing while it was exported.');
}

async function turnsFrom(
  first: TranscriptPage,
  readPage: (cursor: string) => Promise<TranscriptPage>,
): Promise<TranscriptTurn[] | undefined> {
  const pages = [first];
  let { nextCursor } = first;
  while (nextCursor) {
    const page = await readPage(nextCursor);
    if (page.revision !== first.revision) return undefined;
    pages.push(page);
    nextCursor = page.nextCursor;
  }
  return pages.flatMap(({ turns }) => turns);
}
