/** What the product AI remembers of the user. An edit names the version that it was made on. */
import { randomUUID } from 'node:crypto';
import { listOf, recordOf, type StoredRecord, textOf } from '../../../../main/base/values/stored-values.ts';
import type { ImportLines, MemoryPage, MemoryPart } from '../../../../main/library/settings/ai-memory.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';

/** Forgetting goes by passages, so that a long memory takes several requests. */
const FORGOTTEN_AT_ONCE = 2;

export type Memory = MemoryPage & StoredRecord & { versionId: string };

export const memoryRoutes = {
  'GET /agents/memory': ({ account }) => account.memory,

  'PATCH /agents/memory': (call) => {
    const { memory } = call.account;
    const { body } = call;
    // Comes before the version check: clearing works on whatever is remembered now, and so needs
    // no base version.
    if (body.intent === 'clear_recordings') return forgetRecordings(call);
    // Each change gives the memory a new version id, so of two edits made on the same version the
    // second is refused instead of overwriting the first.
    if (body.baseVersionId !== memory.versionId) throw new Refusal(409, 'memory_changed');
    const parts = listOf(body.parts).map(
      (part): MemoryPart => ({
        ...recordOf(part),
        content: textOf(recordOf(part).content) ?? '',
      }),
    );
    // The parts sent replace the whole list of one view, and the other view stays. Any view but
    // `about` means `recent`.
    return changeMemory(call, body.view === 'about' ? { about: parts } : { recent: parts });
  },

  'POST /agents/memory/import/preview': ({ account, body }) => {
    // Only bulleted lines count: "- likes tea" gives "likes tea", and a line without a bullet is
    // left out of the skipped counts too.
    const lines = body.text.split('\n').flatMap((line) => /^\s*[-*]\s+(.+)$/.exec(line)?.[1] ?? []);
    const known = JSON.stringify(account.memory.about);
    // A line is known if it occurs anywhere in `about`, even within a longer passage. Nothing is
    // stored by a preview.
    const fresh = lines.filter((line) => !known.includes(line));
    const found: ImportLines = { about: [], instructions: [], vocabulary: [] };
    for (const line of fresh) found[subjectOf(line)].push(line);
    return { ...found, skippedDuplicates: lines.length - fresh.length, skippedOther: 0 };
  },

  'GET /agents/weekly-letter': ({ account }) => account.weeklyLetter,
  'PUT /agents/weekly-letter': (call) => {
    call.account.weeklyLetter = { ...call.body };
    return call.account.weeklyLetter;
  },
} satisfies Partial<Routes>;

/**
 * The opening word decides first: "Always be brief" is an instruction. Of the rest, "likes tea"
 * has a space and goes to `about`, while a single word such as "Kubernetes" is vocabulary.
 */
function subjectOf(line: string): keyof ImportLines {
  if (/^(?:always|never|please|don.t|use|answer|keep)\b/i.test(line)) return 'instructions';
  return /\s/.test(line) ? 'about' : 'vocabulary';
}

function changeMemory({ account, stamp }: Asked, changes: Partial<MemoryPage>): Memory {
  account.memory = { ...account.memory, ...changes, versionId: randomUUID() };
  stamp();
  return account.memory;
}

/** Takes away what came from recordings. Passages that name no source are only counted. */
function forgetRecordings(call: Asked) {
  const { recent } = call.account.memory;
  const fromSessions = recent.filter(({ source }) => source?.kind === 'session');
  // Five passages from sessions take three requests, which remove 2, 2 and 1. The first two
  // answers carry a cursor, the third says that the scan is complete.
  const forgotten = fromSessions.slice(0, FORGOTTEN_AT_ONCE);
  // Also true when there was nothing to forget, so a request on a memory without such passages
  // completes at once.
  const isLast = forgotten.length === fromSessions.length;
  const page = changeMemory(call, { recent: recent.filter((part) => !forgotten.includes(part)) });
  const cleanup = {
    unattributedCount: isLast ? page.recent.filter(({ source }) => !source).length : 0,
    ...(isLast ? { legacyScanComplete: true } : { nextCursor: page.versionId }),
  };
  return { ...page, cleanup };
}
