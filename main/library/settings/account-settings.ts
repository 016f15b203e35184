import type { AudioKeepOn, AudioRetention } from '../records/meeting-audio.ts';

/** The most characters of either text. */
export const INSTRUCTIONS_MAX_LENGTH = 2000;

/** What the user told the product AI about how to answer, and how to write summaries. */
export const INSTRUCTION_CARDS = ['chat', 'summary'] as const;
export type InstructionCard = (typeof INSTRUCTION_CARDS)[number];
export type Instructions = Record<InstructionCard, string>;

/** What the settings' first pages say of the pages behind them. */
export interface SettingsExits {
  chatInstructions: boolean;
  keepOn: AudioKeepOn;
  retention: AudioRetention;
}

/** A word that transcription should know. */
export interface VocabularyTerm {
  id: string;
  term: string;
}

/** The account's words, and how many and how long they may be. */
export interface Vocabulary {
  terms: VocabularyTerm[];
  maxTerms: number;
  maxTermLength: number;
}

export interface WeeklyLetter {
  enabled: boolean;
  readonly [field: string]: unknown;
}
