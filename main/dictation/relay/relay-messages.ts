/** What the transcriber is told about a dictation, and what it answers. */
import { CLEANUP_LEVELS, type CleanupLevel } from '../../account/dictation/account-settings.ts';
import { numberOf, oneOf, present, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import type { DictationSource } from '../dictation-state.ts';

export interface RelayStart {
  dictationId: string;
  /** The English names of the languages that the user speaks. */
  languageBias?: string[];
  cleanup: CleanupLevel;
  source?: DictationSource;
  /** The most audio that may wait for the transcriber to be ready. */
  maxPendingBytes?: number;
}

/** Ten seconds of a ring's audio. */
export const RING_PENDING_BYTES = 320_000;

export interface RelayResult {
  /** As it was heard, and as it is to be delivered. */
  raw: string;
  text: string;
  incomplete: boolean;
  /** The level that the transcriber applied. */
  cleanup?: CleanupLevel;
  timings: { commitToFinalMs?: number; cleanupMs?: number };
}

export function startMessage(start: RelayStart, platform: string): string {
  const { dictationId, ...rest } = hearingQuery(start, platform);
  const languageBias = start.languageBias?.length ? start.languageBias : undefined;
  return JSON.stringify({ type: 'start', kind: 'dictation', dictationId, languageBias, ...rest });
}

export function hearingQuery({ dictationId, cleanup, source = 'mic' }: RelayStart, platform: string) {
  return { dictationId, cleanup, client: platform === 'darwin' ? 'mac' : 'windows', source };
}

/** An empty record for a text that is no message. */
export function messageOf(text: string): StoredRecord {
  try {
    return recordOf(JSON.parse(text));
  } catch {
    return {};
  }
}

export function resultOf(answer: unknown): RelayResult | undefined {
  const { raw, text, incomplete, cleanup, timings } = recordOf(answer);
  if (typeof raw !== 'string' || typeof text !== 'string') return undefined;
  return present({
    raw,
    text,
    incomplete: incomplete === true,
    cleanup: oneOf(CLEANUP_LEVELS, cleanup),
    timings: timingsOf(recordOf(timings)),
  });
}

function timingsOf({ commitToFinalMs, cleanupMs }: StoredRecord): RelayResult['timings'] {
  return present({ commitToFinalMs: numberOf(commitToFinalMs), cleanupMs: numberOf(cleanupMs) });
}
