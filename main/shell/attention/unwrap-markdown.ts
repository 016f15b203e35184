/**
 * Markdown inside a line as plain text: links, emphasis and references go, and code keeps every character. Answers of
 * agents may be very long, so each pattern here takes a time that grows with the text and no faster.
 */
import { UNSPACED } from '../../base/values/unspaced.ts';
import { findCodeSpans } from './code-spans.ts';

/** Marks that lie in each other come off one layer at a time. */
const MAX_UNWRAP_PASSES = 4;

/** Nobody writes this character, so it can stand for what must not be touched. */
const CODE_SPAN_SENTINEL = '\uE000';
const PLACEHOLDER = /\uE000(\d+)\uE000/g;

const REFERENCE_WORD = { session: 'Session', file: 'File', thread: 'Agent' };
/** A cut text may end inside one. */
const REFERENCE = /@\[(session|file|thread):[^[\]\r\n]+(?:\]|$)/g;
const WHOLE_REFERENCE = /^@\[(?:session|file|thread):[^[\]\r\n]+\]$/;

const ESCAPE = /\\([!-/:-@[-`{-~])/g;
/** The target may hold one level of brackets, as many encyclopedia addresses do. */
const LINK = /\[([^[\]]*)\]\([^()]*(?:\([^()]*\)[^()]*)*\)/g;
/** Not inside a word: "snake_case_name", "2*3*4". */
const UNDERSCORES = /(?<![\p{L}\p{N}_])(_{1,2})(\S[^_]+)\1(?![\p{L}\p{N}_])/gu;
const IN_WORDS = String.raw`(?![${UNSPACED}])[\p{L}\p{N}]`;
const ASTERISKS = new RegExp(
  String.raw`(?<!${IN_WORDS})(\*{1,3})(?!\s)([^*]+)(?<!\s)\1(?!${IN_WORDS})`,
  'gu',
);
const STRIKE = /~~(?!\s)([^~]+)(?<!\s)~~/g;

export function unwrapMarkdown(text: string): string {
  const { masked, pieces } = maskCode(text.replaceAll(CODE_SPAN_SENTINEL, ''));
  let prose = masked;
  for (let pass = 0; pass < MAX_UNWRAP_PASSES; pass += 1) {
    const unwrapped = unwrapOnce(prose);
    if (unwrapped === prose) break;
    prose = unwrapped;
  }
  const whole = prose.replace(PLACEHOLDER, (placeholder, place) => pieces[Number(place)] ?? placeholder);
  return nameReferences(whole);
}

function unwrapOnce(text: string): string {
  return nameReferences(text.replace(LINK, '$1'))
    .replace(UNDERSCORES, '$2')
    .replace(ASTERISKS, '$2')
    .replace(STRIKE, '$1');
}

function nameReferences(text: string): string {
  return text.replace(REFERENCE, (_reference, kind: keyof typeof REFERENCE_WORD) => REFERENCE_WORD[kind]);
}

/** Code spans and escaped signs, taken out of the text. */
function maskCode(text: string): { masked: string; pieces: string[] } {
  const pieces: string[] = [];
  const mask = (piece: string) => {
    pieces.push(piece);
    return `${CODE_SPAN_SENTINEL}${pieces.length - 1}${CODE_SPAN_SENTINEL}`;
  };
  const maskEscapes = (prose: string) => prose.replace(ESCAPE, (_escape, sign: string) => mask(sign));

  let masked = '';
  let end = 0;
  for (const { open, contentStart, contentEnd, close } of findCodeSpans(text)) {
    masked += maskEscapes(text.slice(end, open)) + mask(codeIn(text.slice(contentStart, contentEnd)));
    end = close;
  }
  return { masked: masked + maskEscapes(text.slice(end)), pieces };
}

/** A reference needs blanks beside the backticks to be code; they aren't part of it. */
function codeIn(content: string): string {
  const inner = content.startsWith(' ') && content.endsWith(' ') ? content.slice(1, -1) : '';
  return WHOLE_REFERENCE.test(inner) ? inner : content;
}
