/** The lines of a transcript as the speakers' names group and narrow them. */
import type { Person } from '../../../main/library/people/person.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { keyOf, type SessionNames, type SpeakerGuess } from '../../kit/sessions/session-names.ts';
import { t } from '../../kit/translator.ts';

export interface Line {
  turn: TranscriptTurn;
  /** Among all lines read. */
  index: number;
  key: string;
  /** Absent where nobody's number is known. */
  speaker?: number;
}

/** Several speaker numbers can be one person. */
export interface SpeakerGroup {
  key: string;
  /** What the speaker is called for sure. */
  name: string;
  /** With the guess of who it may be. */
  label: string;
  speakerNos: number[];
  person?: Person;
  /** Only for somebody without a name, and where guesses of its kind are shown. */
  guess?: SpeakerGuess;
  count: number;
}

/** Thousands of lines are read page by page: what was made of a turn stays, so that only new ones cost anything. */
export function createLines(names: Pick<SessionNames, 'speakerOf'>) {
  const made = new WeakMap<TranscriptTurn, Line>();
  return (turns: readonly TranscriptTurn[]): readonly Line[] =>
    turns.map((turn, index) => {
      const known = made.get(turn);
      if (known?.index === index) return known;
      const key = turn.eventId ?? `${turn.timestamp} ${index}`;
      const line = { turn, index, key, speaker: names.speakerOf(turn) };
      made.set(turn, line);
      return line;
    });
}

/** The user first, then those with names, then the others: each in the order in which they first speak. */
export function groupsOf(lines: readonly Pick<Line, 'speaker'>[], names: SessionNames): SpeakerGroup[] {
  const groups = new Map<string, SpeakerGroup>();
  const bySpeaker = new Map<number, SpeakerGroup>();
  for (const { speaker } of lines) {
    if (speaker === undefined) continue;
    let group = bySpeaker.get(speaker);
    if (!group) {
      const key = keyOf(names, speaker);
      group = groups.get(key) ?? newGroup(key, speaker, names);
      group.speakerNos.push(speaker);
      groups.set(key, group);
      bySpeaker.set(speaker, group);
    }
    group.count++;
  }
  const place = ({ person }: SpeakerGroup) => (person ? (person.isSelf ? 0 : 1) : 2);
  return [...groups.values()].sort((one, other) => place(one) - place(other));
}

function newGroup(key: string, speaker: number, names: SessionNames): SpeakerGroup {
  const person = names.personOf(speaker);
  const guessed = person ? undefined : names.guesses.get(speaker);
  const guess = guessed && names.shows(guessed) ? guessed : undefined;
  const name = names.labelOf(speaker);
  const label = guess ? t('speakers.guess', { name: guessedName(guess, names) }) : name;
  return { key, name, label, speakerNos: [], person, guess, count: 0 };
}

function guessedName({ personId, name }: SpeakerGuess, { people }: SessionNames): string {
  const isSelf = people.some(({ id, isSelf }) => isSelf && id === personId);
  return isSelf ? t('speakers.you') : name;
}

/** The lines of everybody whom the names take for the same person. */
export function linesOfSpeaker(
  lines: readonly Line[],
  speaker: number,
  names: SessionNames,
  /** A line that was just given to somebody else, and stays in sight for a while. */
  held?: string,
): Line[] {
  const key = keyOf(names, speaker);
  const isOfGroup = new Map<number, boolean>();
  return lines.filter((line) => {
    if (held !== undefined && line.turn.eventId === held) return true;
    if (line.speaker === undefined) return false;
    const known = isOfGroup.get(line.speaker) ?? keyOf(names, line.speaker) === key;
    isOfGroup.set(line.speaker, known);
    return known;
  });
}
