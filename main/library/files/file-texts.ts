/** The texts of notes and other text files: fetched when their file has changed, and so many of them kept. */
import type { FileRecord } from '../../account/back-end/files.ts';
import type { ResultIdentity } from '../../account/core-usage/result-deliveries.ts';
import { isUuid } from '../../base/identifiers.ts';
import { entryOf, recordOf, textOf } from '../../base/values/stored-values.ts';
import { isText } from '../../base/values/whole-record.ts';
import { leastRecentlyUsed } from '../least-recently-used.ts';
import { type ResultReports, resultReports } from '../mirror/result-reports.ts';
import { assertCurrent, type LibraryScope, orNothing, perScope } from '../mirror/scope.ts';
import { type FileText, withoutByteOrderMark } from '../mirror/stored-records.ts';
import { summaryFileOf, TEXT_LIMIT_BYTES } from './session-files.ts';

const FILE_TEXT_LIMIT = 300;

/** When each file's text was deleted, by the monotonic clock. */
const textDrops = perScope(() => new Map<string, number>());

type FetchedText = Pick<FileText, 'text' | 'versionId'>;

interface FetchedTexts {
  texts: Map<string, FetchedText>;
  /** Why one of the others has none. */
  failure?: unknown;
}

/**
 * Answers whether any text changed. All of them count as used now. Fails when all that came of it is that some couldn't
 * be fetched: what is kept of them is old.
 */
export async function refreshFileTexts(scope: LibraryScope, files: readonly FileRecord[]): Promise<boolean> {
  const { fileTexts, deps } = scope;
  const beganAt = deps.monotonic();
  await fileTexts.load();
  const stale = files.filter((file) => isStale(file, fileTexts.get(file.id)));
  const reports = stale.length > 0 ? await resultReports(scope) : undefined;
  const { texts: fetched, failure }: FetchedTexts = reports
    ? await readTexts(scope, stale, reports)
    : { texts: new Map() };
  assertCurrent(scope);
  for (const id of fetched.keys()) if ((textDrops(scope).get(id) ?? -Infinity) >= beganAt) fetched.delete(id);

  const used = scope.usedNow(fileTexts.all().values());
  const kept = new Map<string, FileText>();
  for (const { id, updateTime } of files) {
    const fresh = fetched.get(id);
    const value = fresh ? { updated: textOf(updateTime), ...fresh } : fileTexts.get(id);
    if (value) kept.set(id, { ...value, used });
  }
  if (kept.size === 0) return false;
  const changed = [...kept].some(([id, { text }]) => text !== fileTexts.get(id)?.text);
  const dropped = leastRecentlyUsed(new Map([...fileTexts.all(), ...kept]), new Set(), FILE_TEXT_LIMIT);
  const summaries = stale
    .filter(({ id }) => !dropped.includes(id))
    .flatMap((file) => summaryIn(scope, file, fetched.get(file.id)));
  if (reports) reports.saving(summaries, (intents) => fileTexts.save(kept, dropped, intents));
  else fileTexts.save(kept, dropped);
  if (failure && !changed) throw failure;
  return changed;
}

function isStale(file: FileRecord, kept: FileText | undefined): boolean {
  return !kept || kept.updated !== textOf(file.updateTime) || (isMarkdown(file) && !kept.versionId);
}

function isMarkdown({ name }: FileRecord): boolean {
  return isText(name) && name.toLowerCase().endsWith('.md');
}

/** Markdown comes as a document where it can, since only that tells its version. A file that fails has no text. */
async function readTexts(
  scope: LibraryScope,
  files: readonly FileRecord[],
  reports: ResultReports,
): Promise<FetchedTexts> {
  const { api } = scope.deps;
  const texts = new Map<string, FetchedText>();
  let failure: unknown;

  async function readDocument(file: FileRecord): Promise<void> {
    const { content: text, versionId } = recordOf(await orNothing(api.getDocumentContent(file.id)));
    assertCurrent(scope);
    if (!isText(text) || !isText(versionId)) return;
    const document = { text: withoutByteOrderMark(text), versionId };
    texts.set(file.id, document);
    reports.received(summaryIn(scope, file, document));
  }

  async function download(fileId: string, url: string | undefined): Promise<void> {
    if (url === undefined) return;
    try {
      texts.set(fileId, { text: await api.downloadText(url, TEXT_LIMIT_BYTES) });
    } catch (reason) {
      failure = reason;
    }
  }

  await Promise.all(files.filter(isMarkdown).map(readDocument));
  const others = files.map(({ id }) => id).filter((id) => !texts.has(id));
  if (others.length === 0) return { texts };
  const urls = await api.getFileUrls(others);
  await Promise.all(others.map((id) => download(id, entryOf(urls, id))));
  return { texts, failure };
}

/** The result that a text is, when it is its session's summary. */
function summaryIn(
  scope: LibraryScope,
  file: FileRecord,
  fetched: FetchedText | undefined,
): ResultIdentity[] {
  const isSummary = isText(file.sessionId) && summaryFileOf(scope.sessions.get(file.sessionId)) === file.id;
  if (!isSummary || !fetched?.text.trim() || !isUuid(file.id) || !isUuid(fetched.versionId)) return [];
  return [
    { resultKind: 'summary', resultId: file.id, resultVersion: fetched.versionId, contentState: 'complete' },
  ];
}

export function purgeFileTexts(scope: LibraryScope, fileIds: readonly string[]): void {
  for (const id of fileIds) textDrops(scope).set(id, scope.deps.monotonic());
  if (fileIds.length > 0) scope.fileTexts.remove(fileIds);
}
