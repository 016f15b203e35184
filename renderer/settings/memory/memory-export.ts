/** What the product AI knows, as a text that another assistant can read. These words are English in every language. */
import { splitReferences } from '../../../main/conversation/message/reference-tokens.ts';
import type { Instructions } from '../../../main/library/settings/account-settings.ts';
import type { MemoryPage, MemoryPart, MemorySource } from '../../../main/library/settings/ai-memory.ts';
import { visibleMemory } from './memory-text.ts';

type Memory = Pick<MemoryPage, 'about' | 'recent' | 'updates'>;

/**
 * A single text that isn't blank is enough, be it an instruction or a passage from one of the
 * three lists.
 */
export function hasMemoryToExport(page: Memory, instructions: Instructions): boolean {
  const texts = [instructions.chat, instructions.summary, ...partsOf(page).map(textOf)];
  return texts.some((text) => text.trim() !== '');
}

/**
 * The date is the one in UTC: 23:30 on 5 October at four hours behind UTC is written as
 * 2026-10-06.
 */
export function buildMemoryExport(page: Memory, instructions: Instructions, now = new Date()): string {
  // Filled from all three lists before any passage is written, so that a passage can name a source
  // that only a later one carries. Where a source comes up twice, its last title that isn't blank
  // counts.
  const titles = new Map<string, string>();
  for (const { source } of partsOf(page)) {
    const title = source?.title.trim();
    if (source && title) titles.set(keyOf(source), title);
  }
  const passages = (parts: readonly MemoryPart[], dated = false) =>
    parts.map((part) => passage(part, titles, dated));

  const document = [
    `# What Noriva knows about me\nExported from Noriva on ${now.toISOString().slice(0, 10)}.`,
    section('## Instructions', [
      instruction('### Chat', instructions.chat),
      instruction('### Summarization', instructions.summary),
    ]),
    section('## About me', passages(page.about)),
    section('## Recent context', [
      ...passages(page.recent, true),
      section('### New from recent conversations', passages(page.updates, true)),
    ]),
  ];
  return `${filled(document).join('\n\n')}\n`;
}

function partsOf({ about, recent, updates }: Memory): MemoryPart[] {
  return [...about, ...recent, ...updates];
}

function textOf({ content }: MemoryPart): string {
  return visibleMemory(content);
}

/**
 * The kind is part of the key, so a session and a file with the same id keep separate titles.
 */
function keyOf({ kind, id }: Pick<MemorySource, 'kind' | 'id'>): string {
  return `${kind}:${id}`;
}

function filled(blocks: readonly string[]): string[] {
  return blocks.filter((block) => block !== '');
}

/**
 * An empty string stands for nothing to write. Sections nest by it: an inner one without blocks is
 * filtered out by the outer one, and no heading is left standing alone.
 */
function section(heading: string, blocks: readonly string[]): string {
  const written = filled(blocks);
  return written.length > 0 ? [heading, ...written].join('\n\n') : '';
}

function instruction(heading: string, text: string): string {
  return text.trim() && `${heading}\n${text.trim()}`;
}

function passage(part: MemoryPart, titles: ReadonlyMap<string, string>, dated: boolean): string {
  const body = named(textOf(part), titles).trim();
  if (!body) return '';
  // Takes the first ten characters as they stand, without converting the time zone:
  // 2026-03-04T10:00Z gives 2026-03-04. A missing or differently written date leaves the brackets
  // out.
  const date = dated && /^\d{4}-\d{2}-\d{2}/.exec(part.source?.observedAt ?? '')?.[0];
  const title = part.source?.title.trim();
  return `${date ? `[${date}] ` : ''}${body}${title ? `\nSource: ${title}` : ''}`;
}

/** What a passage mentions goes by its title. */
function named(text: string, titles: ReadonlyMap<string, string>): string {
  return splitReferences(text)
    .map((piece) => {
      if (typeof piece === 'string') return piece;
      if (piece.kind === 'todo') return `@[todo:${piece.id}]`;
      const title = titles.get(keyOf({ kind: piece.kind, id: piece.id }));
      if (title) return `“${title}”`;
      return piece.kind === 'session' ? 'a past session' : 'a file';
    })
    .join('');
}
