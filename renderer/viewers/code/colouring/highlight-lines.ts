/** Tells what the pieces of code are, and so their colours: a slice of lines at a time, so that it can be stopped. */
import { createHighlighterCore, type GrammarState, type HighlighterCore } from 'shiki/core';
import { createJavaScriptRegexEngine } from 'shiki/engine/javascript';
import type { CodeLanguage } from '../file-language.ts';
import { LANGUAGES } from './grammars.ts';
import type { TokenLine, TokenStyle } from './token.ts';

const SLICE_LINES = 100;
/** A line without an end, as in code that was packed together, takes for ever and tells nothing. */
const MAX_LINE_LENGTH = 2000;
/** The first line of its kind also waits for the rules to be made ready, which a busy computer takes a while for. */
const LINE_LIMIT_MS = 5000;

const THEMES = { light: 'github-light', dark: 'github-dark' };
/** A colour in place of the theme's orange, which is too light to read on white. */
const READABLE = { 'github-light': { '#e36209': '#b04c07' } };

let highlighter: Promise<HighlighterCore> | undefined;

/** Whoever shows code shares it, with the grammars that it has learnt. */
function getHighlighter(): Promise<HighlighterCore> {
  highlighter ??= createHighlighterCore({
    themes: [import('shiki/themes/github-light.mjs'), import('shiki/themes/github-dark.mjs')],
    engine: createJavaScriptRegexEngine(),
  });
  return highlighter;
}

/** Answers one slice after the other. A comment that is open at the end of one is still open in the next. */
export async function* highlightLines(
  lines: readonly string[],
  language: CodeLanguage,
  signal: AbortSignal,
): AsyncGenerator<TokenLine[]> {
  const shared = await getHighlighter();
  if (!shared.getLoadedLanguages().includes(language)) await shared.loadLanguage(LANGUAGES[language]);
  let grammarState: GrammarState | undefined;
  for (let start = 0; start < lines.length; start += SLICE_LINES) {
    signal.throwIfAborted();
    const slice = shared.codeToTokens(lines.slice(start, start + SLICE_LINES).join('\n'), {
      lang: language,
      themes: THEMES,
      colorReplacements: READABLE,
      defaultColor: false,
      cssVariablePrefix: '--',
      tokenizeMaxLineLength: MAX_LINE_LENGTH,
      tokenizeTimeLimit: LINE_LIMIT_MS,
      grammarState,
    });
    grammarState = slice.grammarState;
    yield slice.tokens.map((tokens) =>
      tokens.map(({ content, htmlStyle }) => ({ content, style: htmlStyle as TokenStyle })),
    );
    await nextTask();
  }
  signal.throwIfAborted();
}

/** Lets what has arrived meanwhile be heard, a word to stop among it. */
function nextTask(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve));
}
