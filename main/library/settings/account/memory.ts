/**
 * What the product AI remembers of the user. Forgetting and importing take many requests, so both answer how far they
 * came instead of failing: the page goes on from there, and nothing is added twice.
 */
import type { QuarroApi } from '../../../account/back-end/back-end-client.ts';
import { isStatus, QuarroApiError } from '../../../account/back-end/quarro-api-error.ts';
import { INSTRUCTIONS_MAX_LENGTH } from '../account-settings.ts';
import type {
  ForgetProgress,
  ImportAddResult,
  ImportLines,
  ImportRequest,
  MemoryMutation,
  MemoryPart,
  MemorySaved,
} from '../ai-memory.ts';
import { type Chained, type StillCurrent, written } from '../write-chain.ts';
import { rewriteChatInstructions } from './instructions.ts';

/** So many pages are cleaned in one go; then the other settings get their turn. */
const FOREGROUND_CLEANUP_PAGES = 8;
const VOCABULARY_REFUSALS = ['VOCABULARY_FULL', 'VOCABULARY_TERM_'];

export function createMemory({ api, chained }: { api: QuarroApi; chained: Chained }) {
  async function save(mutation: MemoryMutation): Promise<MemorySaved> {
    try {
      return { ok: true, page: await api.patchMemory(mutation) };
    } catch (failure) {
      return { ok: false, conflict: isStatus(failure, 409) };
    }
  }

  async function forget(from: string | undefined, stillCurrent: StillCurrent): Promise<ForgetProgress> {
    const progress: ForgetProgress = { done: false, cursor: from ?? null, unattributed: 0 };
    try {
      for (let pages = 0; pages < FOREGROUND_CLEANUP_PAGES; pages += 1) {
        stillCurrent();
        const page = await api.patchMemory({ intent: 'clear_recordings', cleanupCursor: progress.cursor });
        progress.page = page;
        if (!page.cleanup) throw new Error('The memory was not cleaned.');
        progress.unattributed += page.cleanup.unattributedCount;
        progress.cursor = page.cleanup.nextCursor ?? null;
        if (page.cleanup.legacyScanComplete) return { ...progress, done: true, cursor: null };
        if (!progress.cursor) throw new Error('The clean-up names no next page.');
      }
      return progress;
    } catch {
      return { ...progress, failure: 'unavailable' };
    }
  }

  async function addImported(lines: ImportLines, stillCurrent: StillCurrent): Promise<ImportAddResult> {
    const added: ImportAddResult = {
      about: false,
      instructions: false,
      skippedInstructions: [],
      terms: [],
      skipped: 0,
    };
    try {
      if (lines.about.length > 0) {
        await addAbout(lines.about, stillCurrent);
        added.about = true;
      }
      if (lines.instructions.length > 0) {
        added.skippedInstructions = await addInstructions(lines.instructions, stillCurrent);
        added.instructions = true;
      }
      for (const term of lines.vocabulary) {
        stillCurrent();
        if (!(await addTerm(term))) added.skipped += 1;
        added.terms.push(term);
      }
      return added;
    } catch (failure) {
      return { ...added, failure: isStatus(failure, 409) ? 'changed' : 'unavailable' };
    }
  }

  async function addAbout(lines: readonly string[], stillCurrent: StillCurrent): Promise<void> {
    const { versionId, about } = await api.getMemory();
    stillCurrent();
    if (!versionId) throw new Error('The memory cannot be edited yet.');
    const missing = lines
      .map((line) => `- ${line}`)
      .filter((line) => !about.some((part) => holds(part, line)));
    if (missing.length === 0) return;
    const content = missing.join('\n');
    await api.patchMemory({
      intent: 'save_view',
      baseVersionId: versionId,
      view: 'about',
      parts: [...about, { content }],
    });
  }

  /** Answers the lines that did not fit. */
  async function addInstructions(lines: readonly string[], stillCurrent: StillCurrent): Promise<string[]> {
    let taken = 0;
    await rewriteChatInstructions(api, stillCurrent, (current) => {
      const before = current.trim();
      let text = before;
      for (const line of lines) {
        const longer = text ? `${text}\n${line}` : line;
        if (!holds({ content: before }, line)) {
          if (longer.length > INSTRUCTIONS_MAX_LENGTH) break;
          text = longer;
        }
        taken += 1;
      }
      return text === before ? undefined : text;
    });
    return lines.slice(taken);
  }

  /** False for a word that the vocabulary has no use or no room for. */
  async function addTerm(term: string): Promise<boolean> {
    try {
      await api.addVocabularyTerm(term);
      return true;
    } catch (failure) {
      const code = failure instanceof QuarroApiError ? failure.code : undefined;
      if (VOCABULARY_REFUSALS.some((refusal) => code?.startsWith(refusal))) return false;
      throw failure;
    }
  }

  return {
    get: () => api.getMemory(),
    save,
    previewImport: (request: ImportRequest) => written(api.previewMemoryImport(request)),
    /** Forgets what came from recordings. */
    forget: (from?: string) => chained((stillCurrent) => forget(from, stillCurrent)),
    addImported: (lines: ImportLines) => chained((stillCurrent) => addImported(lines, stillCurrent)),
  };
}

/**
 * Whether a line is there already: what was sent before may have arrived without an answer. The memory puts hidden marks
 * behind its lines.
 */
function holds({ content }: Pick<MemoryPart, 'content'>, line: string): boolean {
  return content.split('\n').some((own) => own === line || own.startsWith(`${line} <!--`));
}
