/** What the user has given a request's questions so far, and what a pick or typed words make of it. */
import { entryOf } from '../../../../main/base/values/stored-values.ts';
import type { RequestQuestion } from '../../../../main/conversation/events/agent-request.ts';

export type ByQuestion<Value> = { readonly [questionId: string]: Value };

export interface Choices {
  /** Labels, in the order in which they were picked. */
  picked: ByQuestion<readonly string[]>;
  /** Words of the user's own; empty while their field is open and nothing is typed. */
  other: ByQuestion<string>;
}

export const NO_CHOICES: Choices = { picked: {}, other: {} };

export function isEmpty({ picked, other }: Choices): boolean {
  return Object.values(picked).every((labels) => labels.length === 0) && Object.keys(other).length === 0;
}

export function givenTo(
  { id }: RequestQuestion,
  { picked, other }: Choices,
  secrets: ByQuestion<string>,
): string[] {
  const typed = (entryOf(secrets, id) ?? entryOf(other, id))?.trim();
  return [...(entryOf(picked, id) ?? []), ...(typed ? [typed] : [])];
}

/** The next question after `from`, going round, that has been given nothing. */
export function nextOpen(
  questions: readonly RequestQuestion[],
  given: (question: RequestQuestion) => readonly string[],
  from: number,
): number | undefined {
  for (let step = 1; step < questions.length; step++) {
    const place = (from + step) % questions.length;
    const question = questions[place];
    if (question && given(question).length === 0) return place;
  }
}

/** A click on an option is the whole answer. */
export function isInstant([first, second]: readonly RequestQuestion[]): boolean {
  return first !== undefined && !second && !first.multiSelect && !first.secret;
}

/** A question of single choice holds one label or typed words, never both. */
export function withPick(
  { picked, other }: Choices,
  { id, multiSelect }: RequestQuestion,
  label: string,
): Choices {
  if (!multiSelect) {
    const { [id]: _dropped, ...kept } = other;
    return { picked: { ...picked, [id]: [label] }, other: kept };
  }
  const labels = entryOf(picked, id) ?? [];
  const toggled = labels.includes(label) ? labels.filter((each) => each !== label) : [...labels, label];
  return { picked: { ...picked, [id]: toggled }, other };
}

/** The answers with one in the user's own words. Without words it only opens their field. */
export function withOther(
  { picked, other }: Choices,
  { id, multiSelect }: RequestQuestion,
  words?: string,
): Choices {
  return {
    picked: multiSelect ? picked : { ...picked, [id]: [] },
    other: { ...other, [id]: words ?? entryOf(other, id) ?? '' },
  };
}
