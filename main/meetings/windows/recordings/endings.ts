const MISTAKE_SHORTER_THAN_S = 60;
const MISTAKE_LESS_SPEECH_S = 5;
/** A capture that breaks off sooner would do so again and again. */
const WORKED_FOR_S = 60;

interface EndingRule {
  outcome: 'complete' | 'incomplete';
  /** Another meeting follows at once, so the detector's goes on. */
  continuing?: true;
  /** One that looks like a mistake is asked about. */
  ask?: true;
  /** The call may still be on, and nobody wanted its notes to end. */
  brokeOff?: true;
}

/** Why a meeting ends, in the words of the history. */
export type Ending =
  | 'the user ended it'
  | 'the call ended'
  | 'meeting notes went off'
  | 'the PC went to sleep'
  | 'the capture failed'
  | 'the user separated another call'
  | 'the user started a new one'
  | 'Noriva stopped';

export const ENDINGS: Record<Ending, EndingRule> = {
  'the user ended it': { outcome: 'complete', ask: true },
  'the call ended': { outcome: 'complete', ask: true },
  'meeting notes went off': { outcome: 'complete' },
  'the PC went to sleep': { outcome: 'complete' },
  'the capture failed': { outcome: 'incomplete', brokeOff: true },
  'the user separated another call': { outcome: 'complete', continuing: true },
  'the user started a new one': { outcome: 'complete', continuing: true },
  'Noriva stopped': { outcome: 'complete' },
};

export function looksLikeMistake(recordedSeconds: number, speechSeconds: number | undefined): boolean {
  if (speechSeconds === undefined || recordedSeconds <= 0) return false;
  return recordedSeconds < MISTAKE_SHORTER_THAN_S || speechSeconds < MISTAKE_LESS_SPEECH_S;
}

/** Whether the call is to be noticed anew. */
export function isOfferedAgain({ brokeOff }: EndingRule, recordedSeconds: number): boolean {
  return brokeOff === true && recordedSeconds >= WORKED_FOR_S;
}
