import type { Processing } from '../../../main/library/records/library-session.ts';
import { onThis } from '../formats/device-wording.ts';
import { t } from '../translator.ts';

export interface ProcessingCopy {
  label: string;
  detail: string;
  /** The work is under way. */
  moving: boolean;
  failed: boolean;
  /** What the button says that starts the work, where the user can. */
  action?: string;
}

/** What happens to a recording, in words. A stage of a later version has none. */
export function processingCopy(processing: Processing): ProcessingCopy | undefined {
  switch (processing.stage) {
    case 'live':
    case 'uploading':
    case 'transcribing':
      return { ...wordsOf(processing.stage), moving: true, failed: false };
    case 'writing_notes':
      return { ...wordsOf('writing-notes'), moving: true, failed: false };
    case 'waiting':
      return { ...wordsOf('waiting'), moving: false, failed: false, action: t('processing.transcribe') };
    case 'upload_failed': {
      const { label, detail } = wordsOf('upload-failed');
      return { label, detail: onThis(detail), moving: false, failed: true };
    }
    case 'failed':
      return { ...failureWords(processing.reason), moving: false, failed: true };
  }
}

function failureWords(reason: string): Pick<ProcessingCopy, 'label' | 'detail' | 'action'> {
  if (reason === 'limit') return wordsOf('limit');
  const { label, detail } = wordsOf('failed');
  if (reason === 'too_large') return { label, detail: t('processing.too-large.detail') };
  return { label, detail, action: t('common.try-again') };
}

type Words =
  'live' | 'uploading' | 'upload-failed' | 'waiting' | 'transcribing' | 'writing-notes' | 'limit' | 'failed';

function wordsOf(stage: Words) {
  return { label: t(`processing.${stage}.label`), detail: t(`processing.${stage}.detail`) };
}
