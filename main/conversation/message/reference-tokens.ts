/**
 * Library items and agent threads inside a text: "@[session:…]", "@[todo:…]", "@[file:…]" and "@[thread:…]". They
 * travel as plain words through messages, replies and notes; whoever shows the text puts names in their place.
 */
import type { ItemReference } from './item-reference.ts';

/**
 * The closing bracket is optional here and asked for below: a text of many opening brackets and no closing one
 * would otherwise be read to its end again and again.
 */
const REFERENCE = /@\[(session|file|todo):([^\]\r\n]+)(\])?/g;
const THREAD = /@\[thread:([^\]\r\n]+)(\])?/g;

export interface ThreadReference {
  /** The session id of the agent's conversation. */
  thread: string;
}

/** The text's pieces in order: words, and a record in the place of each token. */
export function splitReferences(text: string): (string | ItemReference)[] {
  return split(text, REFERENCE, ([, kind, id, closed]) => {
    if (!closed || !id) return undefined;
    return kind === 'session' || kind === 'file' || kind === 'todo' ? { kind, id } : undefined;
  });
}

export function splitThreads(text: string): (string | ThreadReference)[] {
  return split(text, THREAD, ([, thread, closed]) => (closed && thread ? { thread } : undefined));
}

function split<Token>(
  text: string,
  pattern: RegExp,
  read: (match: RegExpExecArray) => Token | undefined,
): (string | Token)[] {
  const pieces: (string | Token)[] = [];
  let end = 0;
  for (const match of text.matchAll(pattern)) {
    const token = read(match);
    if (!token) continue;
    if (match.index > end) pieces.push(text.slice(end, match.index));
    pieces.push(token);
    end = match.index + match[0].length;
  }
  if (end < text.length) pieces.push(text.slice(end));
  return pieces;
}

export function referencesIn(text: string): ItemReference[] {
  return splitReferences(text).filter((piece) => typeof piece !== 'string');
}

export function threadsIn(text: string): string[] {
  return splitThreads(text).flatMap((piece) => (typeof piece === 'string' ? [] : [piece.thread]));
}

export function namesAnything(text: string): boolean {
  return referencesIn(text).length > 0 || threadsIn(text).length > 0;
}

/** A question as the product AI gets it: what it is about stands before its words. */
export function askMessage(
  about: { kind: string; id: string } | readonly { kind: string; id: string }[] | undefined,
  question: string,
): string {
  const targets = about ? [about].flat() : [];
  return [...targets.map(({ kind, id }) => `@[${kind}:${id}]`), question].join(' ');
}

export async function nameReferences(
  text: string,
  nameOf: (reference: ItemReference) => Promise<string>,
): Promise<string> {
  const pieces = splitReferences(text);
  const named = await Promise.all(pieces.map((piece) => (typeof piece === 'string' ? piece : nameOf(piece))));
  return named.join('');
}

/** A thread without a name goes, and with it the blank that would stand double or before a comma. */
export function nameThreads(text: string, nameOf: (thread: string) => string | undefined): string {
  let result = '';
  let dropped = false;
  for (const piece of splitThreads(text)) {
    const isWords = typeof piece === 'string';
    const words = isWords ? piece : nameOf(piece.thread);
    if (!words) {
      dropped = true;
      continue;
    }
    result = dropped && isWords ? joined(result, words) : result + words;
    // Blanks alone decide nothing yet: what follows them may go too.
    dropped &&= isWords && words.trim() === '';
  }
  return dropped ? withoutEndBlanks(result) : result;
}

function joined(start: string, end: string): string {
  const before = withoutEndBlanks(start);
  const after = end.replace(/^[^\S\n]+/, '');
  const needsSpace = /\S$/.test(before) && /^(?:$|[^\s.,;:!?。，、；：！？)])/.test(after);
  return before + (needsSpace ? ' ' : '') + after;
}

/** Line feeds stay. Read from the end: as a pattern this takes the square of a long run of blanks. */
function withoutEndBlanks(text: string): string {
  let end = text.length;
  while (end > 0 && /[^\S\n]/.test(text.charAt(end - 1))) end--;
  return text.slice(0, end);
}
