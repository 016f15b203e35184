/** Sessions as files: what each one gives, and what is said of those that gave nothing. */
import { MAX_DELETE as MAX_FILES } from '../../../main/bridge/limits.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { SavedCount } from '../../../main/files/file-check.ts';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { sessionFileName, summaryText } from '../../kit/clips/session-export.ts';
import { transcriptClipOf } from '../../kit/clips/transcript-clip.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';
import { type KnownSession, readDetail, readSession } from './known-session.ts';
import type { ExportKind } from './session-menu.ts';

type TextKind = Exclude<ExportKind, 'audio'>;

interface Exporting {
  api: BridgeObject;
  layer: ContextLayer;
  /** Each session that was saved, once all that was to be saved is. */
  exported: (sessionId: string) => void;
}

const EXTENSION = { transcript: '.txt', summary: '.md' } as const;
/** Reading a long transcript takes many requests: a few sessions at a time are as fast as all of them. */
const READS_AT_ONCE = 4;

/** The whole transcript, also where the page shows one speaker's lines. */
async function exportText(
  { api, layer }: Exporting,
  session: LibrarySession,
  kind: TextKind,
  known: KnownSession = {},
): Promise<string> {
  const { detail, names } = await readSession(api, session.id, layer, known);
  if (kind === 'summary') return summaryText(api, detail, names);
  return (await transcriptClipOf(api, detail, names)).text;
}

/** Fails when nothing could be saved. Where the user chose no place, that was the user's choice. */
export async function exportSession(
  exporting: Exporting,
  session: LibrarySession,
  kind: ExportKind,
  known?: KnownSession,
): Promise<void> {
  const { api, exported } = exporting;
  if (kind !== 'audio') {
    const text = await exportText(exporting, session, kind, known);
    if (text.trim() === '') return;
    if (await api.files.saveText(sessionFileName(session.title, EXTENSION[kind]), text)) exported(session.id);
    return;
  }
  const { audioFileId } = known?.detail ?? (await readDetail(api, session.id));
  if (audioFileId === undefined) throw new Error(t('session-actions.export-audio-failed'));
  const outcome = await api.files.download([audioFileId]);
  if (outcome && outcome.failed > 0) throw new Error(t('session-actions.export-audio-failed'));
  if (outcome?.saved === 1) exported(session.id);
}

/** Answers what there is to say of it, if anything. */
export async function exportSessions(
  exporting: Exporting,
  sessions: readonly LibrarySession[],
  kind: ExportKind,
): Promise<string | undefined> {
  if (sessions.length > MAX_FILES) return t('session-actions.export-limit', { count: MAX_FILES });
  const outcome = await (kind === 'audio'
    ? exportAudios(exporting, sessions)
    : exportTexts(exporting, sessions, kind));
  if (outcome === 'nothing') return t(`session-actions.none.${kind}`);
  const { saved, given } = outcome;
  if (!saved) return undefined;
  if (saved.failed === 0 && saved.saved === given.length) given.forEach(exporting.exported);

  const skipped = sessions.length - given.length;
  const said = [
    skipped > 0 && t(`session-actions.skipped.${kind}`, { count: skipped }),
    saved.failed > 0 && t('session-actions.not-saved', { count: saved.failed }),
  ];
  return said.filter(Boolean).join(' ') || undefined;
}

interface ExportOutcome {
  /** None when the user chose no folder. */
  saved: SavedCount | null;
  /** The sessions that had something to save. */
  given: string[];
}

async function exportAudios(
  { api }: Exporting,
  sessions: readonly LibrarySession[],
): Promise<ExportOutcome | 'nothing'> {
  const details = await eachOf(sessions, ({ id }) => readDetail(api, id));
  const withAudio = details.flatMap(({ session: { id }, audioFileId }) =>
    audioFileId === undefined ? [] : [{ id, audioFileId }],
  );
  if (withAudio.length === 0) return 'nothing';
  const saved = await api.files.download(withAudio.map(({ audioFileId }) => audioFileId));
  return { saved, given: withAudio.map(({ id }) => id) };
}

async function exportTexts(
  exporting: Exporting,
  sessions: readonly LibrarySession[],
  kind: TextKind,
): Promise<ExportOutcome | 'nothing'> {
  const texts = await eachOf(sessions, async (session) => ({
    id: session.id,
    name: sessionFileName(session.title, EXTENSION[kind]),
    text: await exportText(exporting, session, kind),
  }));
  const filled = texts.filter(({ text }) => text.trim() !== '');
  if (filled.length === 0) return 'nothing';
  const saved = await exporting.api.files.saveTexts(filled.map(({ name, text }) => ({ name, text })));
  return { saved, given: filled.map(({ id }) => id) };
}

/** Reads a few at a time, and gives what came of them in the order of the list. The first failure ends it. */
async function eachOf<Entry, Result>(
  list: readonly Entry[],
  read: (entry: Entry) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = [];
  const waiting = list.entries();
  let hasFailed = false;
  async function reader() {
    for (const [place, entry] of waiting) {
      if (hasFailed) return;
      results[place] = await read(entry).catch((failure) => {
        hasFailed = true;
        throw failure;
      });
    }
  }
  await Promise.all(Array.from({ length: Math.min(READS_AT_ONCE, list.length) }, reader));
  return results;
}
