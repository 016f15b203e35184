import type { DictationEventOf } from '../helper-events.ts';

/** What the Windows dictation says, as the macOS helper would write it: both are read by the same parser. */
export type DictationMessage =
  | DictationEventOf<'dictationKey' | 'dictationCapture' | 'focus' | 'pasteResult' | 'permissions'>
  /** The frame's bytes as base64. */
  | (Omit<DictationEventOf<'dictationAudio'>, 'data'> & { data: string });
