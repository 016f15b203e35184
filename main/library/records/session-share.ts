/** What a session's public link shows. */
export interface SessionSharePatch {
  transcript?: boolean;
  audio?: boolean;
}

export interface SessionShareLink {
  url: string;
  transcript: boolean;
  audio: boolean;
  /** The recording itself may be shared too. */
  audioOffered?: boolean;
}
