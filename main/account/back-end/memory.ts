/** What the product's AI remembers of the user, and the letter it writes each week. */
import type { WeeklyLetter } from '../../library/settings/account-settings.ts';
import type {
  ImportPreview,
  ImportRequest,
  MemoryMutation,
  MemoryPage,
} from '../../library/settings/ai-memory.ts';
import { get, patch, post, put, whole } from './operation.ts';

export interface MemoryRecord extends MemoryPage {
  cleanup?: { unattributedCount: number; nextCursor?: string; legacyScanComplete?: boolean };
}

/** Forgets what came from recordings, a part at a time. */
export interface MemoryCleanup {
  intent: 'clear_recordings';
  cleanupCursor: string | null;
}

export const memory = {
  getMemory: get('/agents/memory', () => ({}), whole<MemoryRecord>),
  patchMemory: patch(
    '/agents/memory',
    (mutation: MemoryMutation | MemoryCleanup) => ({ body: mutation }),
    whole<MemoryRecord>,
  ),
  previewMemoryImport: post(
    '/agents/memory/import/preview',
    /** The import reads what other products wrote, in English whatever language is shown here. */
    (body: ImportRequest) => ({ body: { ...body, language: 'en-US' } }),
    whole<ImportPreview>,
  ),
  getWeeklyLetter: get('/agents/weekly-letter', () => ({}), whole<WeeklyLetter>),
  setWeeklyLetter: put(
    '/agents/weekly-letter',
    (enabled: boolean, timezone: string) => ({ body: { enabled, timezone } }),
    whole<WeeklyLetter>,
  ),
};
