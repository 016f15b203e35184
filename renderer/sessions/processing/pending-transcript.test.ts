/*
 * Checks when a session's processing stands in for its transcript, by stage, by whether there are
 * lines and by whether they are a preview.
 */
import { expect, test } from 'vitest';
import type { Processing } from '../../../main/library/records/library-session.ts';
import { pendingTranscript } from './pending-transcript.ts';

const TRANSCRIBING: Processing = { stage: 'transcribing' };
const FAILED: Processing = { stage: 'failed', reason: 'generic' };
/**
 * Its content doesn't matter, since the function reads just the number of turns.
 */
const line = { text: 'Hello' };

// Each row holds its name, the processing, the turns, the preview and whether the processing is
// expected back.
test.each([
  ['a transcription under way replaces what there is', TRANSCRIBING, [line], undefined, true],
  ['but not a preview', TRANSCRIBING, [line], { transcribing: true }, false],
  ['a preview without lines shows nothing', TRANSCRIBING, [], { transcribing: true }, true],
  ['a failure leaves the lines that there are', FAILED, [line], undefined, false],
  ['and stands in for missing ones', FAILED, [], undefined, true],
  ['notes are written from a transcript', { stage: 'writing_notes' } as const, [], undefined, false],
  ['nothing happens to it', undefined, [], undefined, false],
])('%s', (_, processing, turns, transcriptPreview, isPending) => {
  const pending = pendingTranscript({ session: { processing, transcriptPreview }, transcript: { turns } });
  // Compares by identity: the processing is handed through, not copied.
  expect(pending).toBe(isPending ? processing : undefined);
});
