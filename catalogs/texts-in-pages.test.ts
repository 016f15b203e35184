import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseAst } from 'vite';
import { expect, test } from 'vitest';

/** What is English in every language: names, and lines that are shown as they are on purpose. */
const FIXED_TEXTS = [
  ...['Noriva', 'Noriva AI', 'Tab', 'esc', 'selected'],
  ...['Changes or files', 'Conversation, changes or files', 'This message', 'Files this message names'],
  ...['Nothing made in this conversation yet', 'versions', 'Use in next message'],
  ...['Open in default app', 'Open in browser'],
  ...['Approve', 'Modify', 'Retry', 'Run', 'Stop', 'Stopped', 'Hand to', 'more'],
  ...['gemini', '--experimental-acp'],
  ...['Attach files', 'Waiting for connection'],
];

/** Attributes that a person reads or hears. */
const READ_ATTRIBUTES = [
  'alt',
  'aria-description',
  'aria-label',
  'aria-roledescription',
  'label',
  'openLabel',
  'placeholder',
  'title',
];

interface Node {
  type: string;
  [part: string]: unknown;
}

const isNode = (value: unknown): value is Node =>
  typeof value === 'object' && value !== null && 'type' in value;

function readTexts(node: Node): string[] {
  const own =
    node.type === 'JSXText' ? [String(node.value)] : node.type === 'JSXAttribute' ? readAttribute(node) : [];
  const below = Object.values(node).flatMap((part) => (Array.isArray(part) ? part : [part]));
  return [...own, ...below.filter(isNode).flatMap(readTexts)];
}

function readAttribute({ name, value }: Node): string[] {
  const reads = isNode(name) && READ_ATTRIBUTES.includes(String(name.name));
  return reads && isNode(value) && value.type === 'Literal' ? [String(value.value)] : [];
}

const root = join(import.meta.dirname, '../renderer');

test('every text that a page shows comes from the catalogs', () => {
  const pages = readdirSync(root, { recursive: true, encoding: 'utf8' }).filter(
    (file) => file.endsWith('.tsx') && !file.startsWith('gallery'),
  );
  expect(pages.length).toBeGreaterThan(0);
  const untranslated = pages.flatMap((file) => {
    const program = parseAst(readFileSync(join(root, file), 'utf8'), { lang: 'tsx' });
    return readTexts(program as unknown as Node)
      .map((text) => text.trim())
      .filter((text) => /\p{L}{2}/u.test(text) && !FIXED_TEXTS.includes(text))
      .map((text) => `${file}: ${text}`);
  });
  expect(untranslated).toEqual([]);
});

test('no page writes out a sentence that the catalogs have', () => {
  const catalog = readFileSync(join(import.meta.dirname, 'en-US.json'), 'utf8');
  const sentences = new Set(catalog.match(/(?<=": )"[^"]+ [^"]+\."/g));
  const pages = readdirSync(root, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /(?<!\.(?:test|fixture))\.tsx?$/.test(file) && !file.startsWith('gallery'),
  );
  const written = pages.flatMap((file) => {
    const literals = readFileSync(join(root, file), 'utf8').matchAll(/(["'])((?:(?!\1).)+\.)\1/g);
    return [...literals]
      .filter(([, , text]) => sentences.has(`"${text}"`))
      .map(([text]) => `${file}: ${text}`);
  });
  expect(sentences.size).toBeGreaterThan(0);
  expect(written).toEqual([]);
});
