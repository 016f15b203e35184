/** The words that transcription should know. */
import { randomUUID } from 'node:crypto';
import { codePoints } from '../../../../main/base/values/text.ts';
import type { VocabularyTerm } from '../../../../main/library/settings/account-settings.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { dropRow, putRow, rowWith } from '../rows.ts';

/**
 * Both limits go out with the GET answer, and the routes below enforce the same two constants.
 */
const MOST_TERMS = 100;
const LONGEST_TERM = 50;

export const vocabularyRoutes = {
  'GET /users/transcription-vocabulary': ({ account }) => ({
    terms: account.vocabulary,
    maxTerms: MOST_TERMS,
    maxTermLength: LONGEST_TERM,
  }),
  'POST /users/transcription-vocabulary': (call) => {
    // With 99 terms one more still fits; at 100 the request is refused before its text is looked
    // at.
    if (call.account.vocabulary.length >= MOST_TERMS) throw new Refusal(409, 'VOCABULARY_FULL');
    return { ...putRow(call.account.vocabulary, { id: randomUUID(), term: newTerm(call, call.body.term) }) };
  },
  'PATCH /users/transcription-vocabulary/{termId}': (call) => {
    // An unknown termId fails here, before the text is checked. The id then goes to newTerm as
    // ownId, so a term can change just its case, from "csv" to "CSV".
    const { id } = rowWith(call.account.vocabulary, call.path.termId);
    return { ...putRow(call.account.vocabulary, { id, term: newTerm(call, call.body.term, id) }) };
  },
  'DELETE /users/transcription-vocabulary/{termId}': ({ account, path }) => {
    dropRow(account.vocabulary, path.termId);
  },
} satisfies Partial<Routes>;

/**
 * Returns the trimmed text, which is what gets stored: "  header row " becomes "header row". The
 * checks for empty, too long and duplicate all look at the trimmed form.
 */
function newTerm({ account }: Asked, text: string, ownId?: string): string {
  const term = text.trim();
  if (!term) throw new Refusal(422, 'VOCABULARY_TERM_EMPTY');
  if (codePoints(term) > LONGEST_TERM) throw new Refusal(422, 'VOCABULARY_TERM_TOO_LONG');
  if (account.vocabulary.some((other) => other.id !== ownId && isSame(other, term))) {
    throw new Refusal(409, 'VOCABULARY_TERM_EXISTS');
  }
  return term;
}

function isSame(other: VocabularyTerm, term: string): boolean {
  return other.term.toLowerCase() === term.toLowerCase();
}
