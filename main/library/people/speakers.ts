/** From where somebody was named. */
export const SPEAKER_ENTRIES = ['speaker_filter', 'avatar', 'people_page', 'bell'] as const;
export type SpeakerEntry = (typeof SPEAKER_ENTRIES)[number];

/** Who the numbered speakers of a session are. */
export interface SessionSpeakers {
  identities: SpeakerIdentity[];
  suggestions: SpeakerSuggestion[];
}

export interface SpeakerIdentity {
  id: string;
  speakerNo: number;
  personId: string;
  displayName: string;
  status: 'confirmed' | 'auto_confirmed';
  source: string;
}

export interface SpeakerSuggestion {
  id: string;
  speakerNo: number;
  personId?: string;
  name?: string;
  source: string;
  reason?: string;
}

/** Lines given to a person, or each line given back to the speaker it had. */
export type LineSpeakersChange =
  { eventIds: string[]; personId: string; entry?: SpeakerEntry } | { lines: SpokenLine[] };

export interface SpokenLine {
  eventId: string;
  speakerNo: number | null;
}

export interface LineSpeakers {
  speakerNo: number | null;
  lines: SpokenLine[];
}

/** A recording in which somebody has no name yet. */
export interface NamingRecording {
  sessionId: string;
  title: string;
  createdAt: string;
  transcriptUpdatedAt: string;
  speakerCount: number;
  /** The user has said which speaker they are. */
  selfIdentified: boolean;
  unnamedSpeakers: {
    speakerNo: number;
    suggestion?: { name: string; isSelf: boolean; source: string };
  }[];
}
