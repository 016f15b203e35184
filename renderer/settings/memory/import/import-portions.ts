/** What is found in another AI's answer may be more, and longer, than the core takes at once. */
import { inBatches } from '../../../../main/base/values/batches.ts';
import { wholeWords } from '../../../../main/base/values/unspaced.ts';
import { MAX_IMPORT_LINE, MAX_IMPORT_LINES, MAX_MEMORY_TEXT } from '../../../../main/bridge/limits.ts';
import type { ImportLines } from '../../../../main/library/settings/ai-memory.ts';

/** A text that is too long for one line goes on in the next, from word to word where it has any. */
export function importLines(texts: readonly string[]): string[] {
  return texts.flatMap((text) => {
    const lines: string[] = [];
    let rest = text.trim();
    while (rest.length > MAX_IMPORT_LINE) {
      const line = wholeWords(rest.slice(0, MAX_IMPORT_LINE));
      lines.push(line);
      rest = rest.slice(line.length).trimStart();
    }
    return rest ? [...lines, rest] : lines;
  });
}

/** The memory in as many requests as it takes: one, as a rule. */
export function portionsOf({ about, instructions, vocabulary }: ImportLines): ImportLines[] {
  const facts = passagesOf(about);
  const rules = inBatches(instructions, MAX_IMPORT_LINES);
  const words = inBatches(vocabulary, MAX_IMPORT_LINES);
  return Array.from({ length: Math.max(facts.length, rules.length, words.length) }, (_, place) => ({
    about: facts[place] ?? [],
    instructions: rules[place] ?? [],
    vocabulary: words[place] ?? [],
  }));
}

/** The facts of a request become one passage, which must not grow longer than one that can be edited. */
function passagesOf(facts: readonly string[]): string[][] {
  const passages: string[][] = [];
  let room = 0;
  for (const fact of facts) {
    const length = `- ${fact}\n`.length;
    const last = passages.at(-1);
    if (last && length <= room && last.length < MAX_IMPORT_LINES) {
      last.push(fact);
      room -= length;
    } else {
      passages.push([fact]);
      room = MAX_MEMORY_TEXT - length;
    }
  }
  return passages;
}
