/** What becomes of a committed stretch of speech once its companion messages are in, or are waited for no longer. */
import { present } from '../../base/values/stored-values.ts';
import { placeEntities } from '../text/entities.ts';
import { agreedRedaction, fallbackTurn } from '../text/redaction.ts';
import { type FrozenPrefix, wordsAfter } from '../text/sentence-preview.ts';
import {
  buildTurns,
  englishTurn,
  type ScribeTurn,
  type Spellings,
  spelled,
  spelledText,
  turnsOf,
} from '../text/turns.ts';
import type { Companions } from './requests.ts';
import type { ScribeEntity, ScribeWord } from './server-messages.ts';

/** The spellings mend words that the service took for this language's. In the language itself they are right. */
const OWN_LANGUAGE_OF_SPELLINGS = new Set(['it', 'ita']);

export interface PendingSegment {
  index?: number;
  text: string;
  openedAt: number;
  /** How much of it the preview had shown when it was committed. */
  frozen?: FrozenPrefix;
  timestamps?: ScribeWord[];
  language?: string;
  diarized?: ScribeWord[];
  entities?: ScribeEntity[];
  redactedText?: string;
  editedText?: string;
}

export interface Transforms {
  edit?: 'applied' | 'kept_verbatim';
  redactionMismatch?: true;
  redactionFallback?: true;
}

export interface FinishedSegment {
  index?: number;
  text: string;
  turns: ScribeTurn[];
  /** The turns of the part that the preview hadn't shown. */
  displayTurns?: ScribeTurn[];
  /** None without timed words: such a segment makes no line. */
  endMs?: number;
  language?: string;
  transforms: Transforms;
}

export function finishSegment(
  segment: PendingSegment,
  companions: Companions,
  sessionSpellings: Spellings,
  offsetMs: number,
): FinishedSegment {
  const { index, text, frozen, language, entities, redactedText, editedText } = segment;
  const spellings = OWN_LANGUAGE_OF_SPELLINGS.has(language?.toLowerCase() ?? '') ? {} : sessionSpellings;
  const words = segment.diarized ?? segment.timestamps;
  const ownWords = (words ?? []).map((word) => spelled(word, spellings));
  const built = buildTurns(ownWords, offsetMs);
  const transforms: Transforms = {};
  let { turns } = built;

  const [first] = turns;
  if (companions.edited && editedText !== undefined && first) {
    // Nobody can say which speaker's words an edit of several turns moved.
    const edited = turns.length === 1 && editedText.trim();
    if (edited) turns = [{ ...first, text: spelledText(edited, spellings), marks: [] }];
    transforms.edit = edited ? 'applied' : 'kept_verbatim';
  }

  const allPlaced =
    entities !== undefined &&
    words !== undefined &&
    transforms.edit !== 'applied' &&
    placeEntities(turns, built.pieces, words, ownWords, text, entities);
  turns = turns.map(englishTurn);

  if (companions.redacted && first) {
    const agreed = allPlaced ? agreedRedaction(turns, redactedText, spellings) : undefined;
    if (!agreed) transforms.redactionFallback = true;
    if (!agreed && allPlaced) transforms.redactionMismatch = true;
    turns = agreed ?? [fallbackTurn(turns, redactedText, spellings)];
  }

  return present({
    index,
    text,
    turns,
    displayTurns: frozen && words && turnsOf(wordsAfter(ownWords, frozen), offsetMs).map(englishTurn),
    endMs: first && Math.max(...turns.map(({ endMs }) => endMs)),
    language,
    transforms,
  });
}
