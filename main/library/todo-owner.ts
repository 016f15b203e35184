/** What is known of who does a to-do: heard, guessed, found out, and chosen by the user. */
export interface OwnerInfo {
  evidence?: {
    basis: 'self' | 'speaker' | 'named' | 'group' | 'unclear';
    doerName?: string;
    doerSpeakerNo?: number;
  };
  /** The user's own word on it. */
  override?: {
    kind: 'me' | 'person' | 'speaker' | 'name';
    speakerNo?: number;
    name?: string;
    /** The to-do stays listed although somebody else does it. */
    tracked?: true;
  };
  doer?: { personId: string; displayName: string; isSelf: boolean };
  guess?: { displayName: string; isSelf: boolean; source: GuessSource; personId?: string };
}

export type GuessSource = 'voice' | 'mention' | 'inferred';

export type OwnerChoice =
  | { kind: 'me' }
  /** Takes an earlier choice back. */
  | { kind: 'clear' }
  | { kind: 'person'; personId: string; displayName?: string }
  | { kind: 'speaker'; speakerNo: number }
  | { kind: 'name'; name: string };
