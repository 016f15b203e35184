/** The text that a field draws, with one mark for each of its pills, and how two such texts differ. */
import { ALL_MARKS, isMentionId, MENTION, marksIn, type Span, stripMarks } from '../draft/pill-marks.ts';
import { reconcile } from '../draft/reconcile.ts';
import type { InlinePill } from './inline-pill.ts';

export interface GivenContent {
  text: string;
  mentions: readonly InlinePill[];
  items: readonly InlinePill[];
}

export interface FieldDocument {
  text: string;
  pills: readonly InlinePill[];
  /** Of the pills that are recipients. */
  mentionIds: readonly string[];
}

export function documentOf(given: GivenContent, caret: number | undefined): FieldDocument {
  const pills = [...given.mentions, ...given.items].filter(
    (pill, at, all) => all.findIndex(({ id }) => id === pill.id) === at,
  );
  const isMention = (id: string) =>
    id === MENTION || isMentionId(id) || given.mentions.some((pill) => pill.id === id);
  const ids = pills.map(({ id }) => id);
  const mentionIds = ids.filter(isMention);
  const mentions = mentionIds.includes(MENTION) ? { mention: true } : { mentions: mentionIds };
  const text = reconcile(given.text, { ...mentions, items: ids.filter((id) => !isMention(id)), at: caret });
  return { text, pills, mentionIds };
}

export function signature({ text, pills }: FieldDocument): string {
  return [text, ...pills.map(({ key }) => key).sort()].join('\0');
}

/** How many marks came in, where nothing else changed. */
export function marksAdded(before: string, after: string): number | undefined {
  const known = marksIn(before);
  const without = after.replace(ALL_MARKS, (mark) => (known.includes(mark) ? mark : ''));
  return without === before ? after.length - before.length : undefined;
}

/** What an input method did to `base`, placed on the text as it is now; nothing where it changed nothing. */
export function composedChange(
  base: string,
  read: string,
  now: string,
): (Span & { inserted: string }) | undefined {
  const shortest = Math.min(base.length, read.length);
  let prefix = 0;
  while (prefix < shortest && base[prefix] === read[prefix]) prefix += 1;
  let suffix = 0;
  while (prefix + suffix < shortest && base.at(-1 - suffix) === read.at(-1 - suffix)) suffix += 1;

  const replaced = base.slice(prefix, base.length - suffix);
  const inserted = stripMarks(read.slice(prefix, read.length - suffix));
  if (replaced === '' && inserted === '') return undefined;
  // Words that came back meanwhile stand above.
  const above = stripMarks(now) !== '' && now.endsWith(base) ? now.length - base.length : 0;
  const start = now.startsWith(base.slice(0, prefix), above) ? above + prefix : now.length;
  const end = now.startsWith(replaced, start) ? start + replaced.length : start;
  return { start, end, inserted: base === '' && above > 0 ? `\n${inserted}` : inserted };
}
