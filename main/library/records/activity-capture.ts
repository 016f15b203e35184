/** Something that the user put into words: a recording, a message, or a day with dictations. */
export interface ActivityCapture {
  key: string;
  startMs: number;
  durationMs: number;
  kind: 'recording' | 'voice' | 'typed' | 'dictation';
  noSpeech?: boolean;
}
