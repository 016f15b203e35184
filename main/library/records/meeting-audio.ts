/** Where the audio of meetings is kept: on this computer, on the back end, on both or nowhere. */
export const AUDIO_KEEP_ON = ['both', 'cloud', 'device', 'none'] as const;
export type AudioKeepOn = (typeof AUDIO_KEEP_ON)[number];

export const AUDIO_RETENTION = ['forever', '1y', '30d'] as const;
export type AudioRetention = (typeof AUDIO_RETENTION)[number];

export interface AudioChoices {
  keepOn: AudioKeepOn;
  retention: AudioRetention;
}

export interface AudioState extends AudioChoices {
  /** The sign-in that it was read under; a change names it. */
  generation: number;
  breakdown: StorageBreakdown | null;
  cloud: { used: number; limit: number | null; full: boolean } | null;
}

export interface StorageBreakdown {
  audioBytes: number;
  otherBytes: number;
  /** What each period would delete. */
  freeable: Partial<Record<AudioRetention, AudioFreed>>;
}

export interface AudioFreed {
  count: number;
  bytes: number;
}

export type RetentionOutcome =
  | ({ status: 'saved' } & AudioChoices)
  /** Recordings would be deleted: nothing is written until the user agrees. */
  | ({ status: 'confirm' } & AudioFreed)
  | { status: 'unknown' };
