/**
 * Colours code in a worker: learning a grammar takes up to seconds at its first lines, which would hold up
 * the page.
 */
import type { CodeLanguage } from '../file-language.ts';
import { highlightLines } from './highlight-lines.ts';
import type { TokenLine } from './token.ts';

export type ColouringRequest =
  { pass: number; lines: readonly string[]; language: CodeLanguage } | { pass: number; stop: true };

export type ColouringAnswer =
  { pass: number; slice: readonly TokenLine[] } | { pass: number; ended: 'whole' | 'failed' };

const running = new Map<number, AbortController>();

addEventListener('message', ({ data }: MessageEvent<ColouringRequest>) => {
  if ('stop' in data) running.get(data.pass)?.abort();
  else void colour(data.pass, data.lines, data.language);
});

async function colour(pass: number, lines: readonly string[], language: CodeLanguage) {
  const stopping = new AbortController();
  running.set(pass, stopping);
  try {
    for await (const slice of highlightLines(lines, language, stopping.signal)) answer({ pass, slice });
    answer({ pass, ended: 'whole' });
  } catch {
    answer({ pass, ended: 'failed' });
  } finally {
    running.delete(pass);
  }
}

function answer(given: ColouringAnswer) {
  postMessage(given);
}
