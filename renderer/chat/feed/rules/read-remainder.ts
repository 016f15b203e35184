/**
 * While a reply streams, the library already stores its finished pieces as rows: the same words exist twice. This
 * works out what the rows don't hold yet, and where the user's steered messages fall in that rest.
 */
import type { ReplyStep } from '../../../../main/conversation/steps/reply-step.ts';

interface Words {
  text: string;
  steps?: readonly ReplyStep[];
}

export interface Remainder {
  text: string;
  /** Where each steered message stands in the text. */
  steers: ReadonlyMap<string, number>;
  /** The steered messages that close the last stored row. */
  trailing: ReadonlySet<string>;
}

export function isSteer({ you }: ReplyStep): boolean {
  return you === true;
}

export function restAfterRead(live: Words, rows: readonly Words[]): Remainder {
  const { text: lastText = '', steps: lastSteps = [] } = rows.at(-1) ?? {};
  const closing = lastSteps.filter((step) => isSteer(step) && (step.replyAt ?? 0) >= lastText.length);
  const trailing = new Set(closing.map(({ id }) => id));
  const steers = new Map(closing.map(({ id }) => [id, 0]));
  const end = endOfRead(
    live.text,
    rows.map(({ text }) => text),
  );
  if (end === undefined) return { text: '', steers, trailing };

  const held = new Set(rows.flatMap(({ steps = [] }) => steps.map(({ id }) => id)));
  for (const step of live.steps ?? []) {
    if (isSteer(step) && !held.has(step.id) && step.replyAt !== undefined)
      steers.set(step.id, Math.max(0, step.replyAt - end));
  }
  return { text: live.text.slice(end).trimEnd(), steers, trailing };
}

/** Where the stored words end in the live text, if it begins with them. The two may differ in white space. */
export function endOfRead(live: string, stored: readonly string[]): number | undefined {
  const whole = stored.join('').trimEnd();
  if (live.startsWith(whole)) return whole.length;

  const held = whole.replace(/\s+/g, '');
  let matched = 0;
  for (const { 0: word, index } of live.matchAll(/\S+/g)) {
    const needed = word.slice(0, held.length - matched);
    if (!held.startsWith(needed, matched)) return undefined;
    matched += needed.length;
    if (matched === held.length) return index + needed.length;
  }
  return undefined;
}
