/** Passages have no ids: one is found again in a newer version of the memory by what it says and where it is from. */
import type { MemoryPart } from '../../../main/library/settings/ai-memory.ts';

export function samePart(one: MemoryPart, other: MemoryPart): boolean {
  return (
    one.content === other.content &&
    one.source?.kind === other.source?.kind &&
    one.source?.id === other.source?.id
  );
}

/**
 * The parts with a change made to them: a passage gets other words, or goes when none are left; without an `original`
 * a new one is added. None when the original isn't there any more.
 */
export function rebaseMemoryDraft(
  parts: readonly MemoryPart[],
  original: MemoryPart | undefined,
  content: string,
): MemoryPart[] | undefined {
  const isEmpty = content.trim() === '';
  if (!original) return isEmpty ? [...parts] : [...parts, { content }];
  const place = parts.findIndex((part) => samePart(part, original));
  if (place < 0) return undefined;
  return parts.flatMap((part, each) => {
    if (each !== place) return [part];
    return isEmpty ? [] : [{ ...part, content }];
  });
}
