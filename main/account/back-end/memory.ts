/** What the product's AI remembers of the user, and the letter it writes each week. */
import type { StoredRecord } from '../../conversation/values/stored-values.ts';
import type { WeeklyLetter } from '../../library/account-settings.ts';
import { get, patch, post, put, whole } from './operation.ts';

export interface MemoryPage extends StoredRecord {
  versionId: string;
  about: unknown[];
  cleanup?: { unattributedCount: number; nextCursor?: string; legacyScanComplete?: boolean };
}

export type MemoryMutation =
  | { intent: 'save_view'; baseVersionId: string; view: unknown; parts: unknown }
  | { intent: 'clear_recordings'; cleanupCursor: string | null };

export const memory = {
  getMemory: get('/agents/memory', () => ({}), whole<MemoryPage>),
  patchMemory: patch('/agents/memory', (mutation: MemoryMutation) => ({ body: mutation }), whole<MemoryPage>),
  previewMemoryImport: post(
    '/agents/memory/import/preview',
    /** The import reads what other products wrote, in English whatever language is shown here. */
    (body: { source: string; text: string }) => ({ body: { ...body, language: 'en-US' } }),
    whole<StoredRecord>,
  ),
  getWeeklyLetter: get('/agents/weekly-letter', () => ({}), whole<WeeklyLetter>),
  setWeeklyLetter: put(
    '/agents/weekly-letter',
    (enabled: boolean, timezone: string) => ({ body: { enabled, timezone } }),
    whole<WeeklyLetter>,
  ),
};
