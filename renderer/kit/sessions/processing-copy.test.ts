import { expect, test } from 'vitest';
import type { Processing } from '../../../main/library/records/library-session.ts';
import { processingCopy } from './processing-copy.ts';

const ROWS: [Processing, string, 'moving' | 'failed' | undefined, string | undefined][] = [
  [{ stage: 'live' }, 'Live', 'moving', undefined],
  [{ stage: 'uploading' }, 'Uploading to cloud', 'moving', undefined],
  [{ stage: 'transcribing' }, 'Transcribing', 'moving', undefined],
  [{ stage: 'writing_notes' }, 'Writing your notes', 'moving', undefined],
  [{ stage: 'waiting' }, 'Uploaded', undefined, 'Transcribe'],
  [{ stage: 'upload_failed' }, 'Upload failed', 'failed', undefined],
  [{ stage: 'failed', reason: 'limit' }, 'Limit exceeded', 'failed', undefined],
  [{ stage: 'failed', reason: 'too_large' }, 'Transcription failed', 'failed', undefined],
  [{ stage: 'failed', reason: 'generic' }, 'Transcription failed', 'failed', 'Try again'],
];

test.each(ROWS)('%o is "%s"', (processing, label, state, action) => {
  const copy = processingCopy(processing);
  expect(copy).toMatchObject({ label, moving: state === 'moving', failed: state === 'failed' });
  expect(copy?.action).toBe(action);
});
