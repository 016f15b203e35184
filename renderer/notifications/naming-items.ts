/** The recordings whose speakers still need names, each with the one thing to do about it first. */
import { instantOf } from '../../main/base/values/instants.ts';
import { dotted } from '../../main/base/values/text.ts';
import type { NamingRecording } from '../../main/library/people/speakers.ts';
import { formatListTime } from '../kit/formats/time.ts';
import type { ContextLayer } from '../kit/status/context-layer.ts';
import { t } from '../kit/translator.ts';

/** Why somebody is asked: to confirm a guess, to say which speaker the user is, or to name somebody. */
export const NAMING_REASONS = ['guess', 'self', 'unnamed'] as const;
export type NamingReason = (typeof NAMING_REASONS)[number];

export interface NamingItem {
  session: NamingRecording;
  reason: NamingReason;
  speakerNo: number;
  guess?: { name: string; isSelf: boolean };
  /** When there was last something new in it, in milliseconds. */
  attentionAt: number;
}

const PUT_OFF_MS = 7 * 24 * 60 * 60 * 1000;

/** When the user said "Not now", by session. */
export type Dismissals = Readonly<Record<string, number>>;

export function standingDismissals(dismissals: Dismissals, now: number): ReadonlySet<string> {
  const standing = Object.entries(dismissals).filter(([, at]) => now - at < PUT_OFF_MS);
  return new Set(standing.map(([sessionId]) => sessionId));
}

/** The dismissals with a new one, and without those that are over. */
export function withDismissal(dismissals: Dismissals, sessionId: string, now: number): Dismissals {
  const standing = standingDismissals(dismissals, now);
  const kept = Object.entries(dismissals).filter(([id]) => standing.has(id));
  return { ...Object.fromEntries(kept), [sessionId]: now };
}

export function namingItems(
  recordings: readonly NamingRecording[],
  layer: ContextLayer,
  dismissed: ReadonlySet<string>,
): NamingItem[] {
  return recordings.flatMap((session) => {
    const { sessionId, unnamedSpeakers, selfIdentified, transcriptUpdatedAt } = session;
    if (dismissed.has(sessionId)) return [];
    const guessed = unnamedSpeakers.find(({ suggestion }) => showsGuess(suggestion, layer));
    const [first] = unnamedSpeakers;
    const speaker = guessed ?? first;
    if (!speaker) return [];
    return {
      session,
      reason: guessed ? 'guess' : selfIdentified ? 'unnamed' : 'self',
      speakerNo: speaker.speakerNo,
      guess: guessed?.suggestion,
      attentionAt: instantOf(transcriptUpdatedAt) ?? 0,
    };
  });
}

type Suggestion = NamingRecording['unnamedSpeakers'][number]['suggestion'];

function showsGuess(suggestion: Suggestion, { phase2, phase3 }: ContextLayer): boolean {
  if (!suggestion?.name) return false;
  return suggestion.source === 'voice' ? phase3 : phase2;
}

export function rowDetail(item: NamingItem, now = new Date()): string {
  return dotted(formatListTime(item.session.createdAt, now), whatIsMissing(item));
}

function whatIsMissing({ session, reason, speakerNo: number, guess }: NamingItem): string {
  if (guess?.isSelf) return t('notices.guess.detail-self', { number });
  if (guess) return t('notices.guess.detail', { number, name: guess.name });
  return reason === 'self'
    ? t('notices.self.detail', { count: session.speakerCount })
    : t('notices.unnamed.detail', { count: session.unnamedSpeakers.length });
}
