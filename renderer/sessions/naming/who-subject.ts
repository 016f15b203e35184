/** Whom a naming sheet is about. It is found out once: the answer to one question must not turn into another. */
import { MAX_NAME } from '../../../main/bridge/limits.ts';
import type { Person } from '../../../main/library/people/person.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import type { SessionNames, SpeakerGuess } from '../../kit/sessions/session-names.ts';
import { t } from '../../kit/translator.ts';
import type { Line } from '../transcript/lines.ts';

const QUOTE_CHARS = 140;

export interface WhoSubject {
  speaker: number;
  /** As whom the speaker is named already. */
  person?: Person;
  fromName: string;
  fromIsSelf: boolean;
  title: string;
  quote?: TranscriptTurn;
  /** The lines of this speaker number. */
  fromCount: number;
  guess?: SpeakerGuess;
  /** Of a line whose speaker has a name: it may be somebody else's alone. */
  eventId?: string;
}

/** A chip asks who its speakers are, a line who said it. */
export function subjectOf(
  speakerNos: readonly number[],
  line: Line | undefined,
  lines: readonly Line[],
  names: SessionNames,
): WhoSubject {
  const speaker = line?.speaker ?? speakerNos[0] ?? 0;
  const person = names.personOf(speaker);
  const fromName = names.labelOf(speaker);
  const isNamedLine = line !== undefined && person !== undefined;
  return {
    speaker,
    person,
    fromName,
    fromIsSelf: person?.isSelf === true,
    title: isNamedLine ? t('speakers.line-title') : t('speakers.who-is', { name: fromName }),
    quote: line?.turn ?? longestOf(lines, speakerNos),
    fromCount: lines.filter((each) => each.speaker === speaker).length,
    guess: isNamedLine ? undefined : names.guesses.get(speaker),
    eventId: isNamedLine ? line.turn.eventId : undefined,
  };
}

/** A long line says the most about who speaks. */
function longestOf(lines: readonly Line[], speakerNos: readonly number[]): TranscriptTurn | undefined {
  let longest: TranscriptTurn | undefined;
  for (const { speaker, turn } of lines) {
    if (speaker === undefined || !speakerNos.includes(speaker)) continue;
    if (turn.text.length > (longest?.text.length ?? -1)) longest = turn;
  }
  return longest;
}

export function quoted(text: string): string {
  const letters = [...text];
  return letters.length > QUOTE_CHARS ? `${letters.slice(0, QUOTE_CHARS - 1).join('')}…` : text;
}

export interface PeopleChoices {
  people: Person[];
  /** A name that nobody has yet. */
  newName?: string;
}

export function peopleChoices(people: readonly Person[], search: string): PeopleChoices {
  const words = search.trim();
  const sought = words.toLowerCase();
  const isTaken = people.some(({ displayName }) => displayName.toLowerCase() === sought);
  return {
    people: people.filter(
      ({ isSelf, blocked, displayName }) => !isSelf && !blocked && displayName.toLowerCase().includes(sought),
    ),
    newName: words === '' || words.length > MAX_NAME || isTaken ? undefined : words,
  };
}
