import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseAst } from 'vite';
import { expect, test } from 'vitest';

/** What reads the same in every language: names, what is typed into a terminal, and what stands on keys. */
const FIXED_TEXTS = [
  ...['Noriva AI', 'Noriva', 'DEV', 'Tovra', 'Antigravity', 'gemini', 'Google Maps'],
  ...['--experimental-acp', 'Tab', 'esc', 'Esc'],
];

/** Attributes and fields that a person reads or hears, in pages and in what the platform draws. */
const READ = [
  ...['alt', 'aria-description', 'aria-label', 'aria-roledescription', 'openLabel', 'placeholder'],
  ...['label', 'sublabel', 'title', 'subtitle', 'head', 'header', 'body', 'detail', 'message', 'buttonLabel'],
];
/** What makes a menu's item, and what the platform shows of an icon. */
const SHOWS = ['row', 'setToolTip', 'setOverlayIcon'];
/** Failures with a name of their own are worded for people, the others for the log. */
const TOLD = /^(?!(?:Range|Syntax|Type)?Error$).*(?:Error|Failed|Rejected)$/;
/** Agents read these, and they read English. */
const BRIEFS = 'conversation/proposals/hand-off-brief.ts';

interface Node {
  type: string;
  [part: string]: unknown;
}

const isNode = (value: unknown): value is Node =>
  typeof value === 'object' && value !== null && 'type' in value;
const partsOf = (node: Node) => Object.values(node).flat().filter(isNode);
const nameOf = (node: unknown): string =>
  isNode(node) ? String(node.name ?? node.value ?? nameOf(node.property)) : '';

/** The texts that a program puts where people read. */
function shownTexts(node: Node): string[] {
  const parts = partsOf(node);
  return [...ownTexts(node), ...parts.flatMap(shownTexts)];
}

function ownTexts(node: Node): string[] {
  const { type, name, key, value, callee, argument } = node;
  switch (type) {
    case 'JSXText':
      return [String(value).trim()];
    case 'JSXAttribute':
      return READ.includes(nameOf(name)) ? textsIn(value) : [];
    case 'Property':
      return textsIn(value).filter(READ.includes(nameOf(key)) ? isTitle : isSentence);
    case 'ReturnStatement':
      return textsIn(argument).filter(isSentence);
    case 'CallExpression':
      return SHOWS.includes(nameOf(callee)) ? partsOf(node).flatMap(textsIn).filter(isTitle) : [];
    case 'NewExpression':
      return TOLD.test(nameOf(callee)) ? partsOf(node).flatMap(textsIn).filter(isTitle) : [];
    default:
      return [];
  }
}

const isTitle = (text: string) => /^\P{L}*\p{Lu}\p{Ll}/u.test(text);
const isSentence = (text: string) => isTitle(text) && /^(?!Invalid ).* .*[.?!…]$/.test(text);

/** What is looked at by itself, or only compared. */
const APART = /Function|^JSX(?:Element|Fragment)$|^(?:Object|Call|New|Binary)Expression$/;

/** What an expression may come to say. */
function textsIn(value: unknown): string[] {
  if (!isNode(value) || APART.test(value.type)) return [];
  const { type, value: literal, quasis } = value;
  if (type === 'Literal') return typeof literal === 'string' ? [literal] : [];
  if (type !== 'TemplateLiteral' || !Array.isArray(quasis)) return partsOf(value).flatMap(textsIn);
  return [quasis.map(({ value: { cooked } }) => cooked).join('{}')];
}

const withoutNames = (text: string) => FIXED_TEXTS.reduce((rest, name) => rest.replaceAll(name, ''), text);

function sourcesOf(folder: string): { file: string; source: string }[] {
  const root = join(import.meta.dirname, '..', folder);
  const files = readdirSync(root, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /(?<!\.(?:test|fixture))\.tsx?$/.test(file) && !file.startsWith('gallery') && file !== BRIEFS,
  );
  expect(files.length).toBeGreaterThan(0);
  return files.map((file) => ({ file, source: readFileSync(join(root, file), 'utf8') }));
}

test.each(['main', 'renderer'])('every text that %s shows comes from the catalogs', (folder) => {
  const untranslated = sourcesOf(folder).flatMap(({ file, source }) => {
    const program = parseAst(source, { lang: file.endsWith('x') ? 'tsx' : 'ts' });
    return shownTexts(program as unknown as Node)
      .filter((text) => /\p{L}{2}/u.test(withoutNames(text)))
      .map((text) => `${file}: ${text}`);
  });
  expect(untranslated).toEqual([]);
});

test('no page writes out a sentence that the catalogs have', () => {
  const catalog = readFileSync(join(import.meta.dirname, 'en-US.json'), 'utf8');
  const sentences = new Set(catalog.match(/(?<=": )"[^"]+ [^"]+\."/g));
  const written = sourcesOf('renderer').flatMap(({ file, source }) =>
    [...source.matchAll(/(["'])((?:(?!\1).)+\.)\1/g)]
      .filter(([, , text]) => sentences.has(`"${text}"`))
      .map(([text]) => `${file}: ${text}`),
  );
  expect(sentences.size).toBeGreaterThan(0);
  expect(written).toEqual([]);
});
