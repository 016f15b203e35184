/** What another assistant is asked, and what comes back. The request is English whatever the window speaks. */
import { IMPORT_SOURCES, type ImportSource } from '../../../../main/library/settings/ai-memory.ts';
import { t } from '../../../kit/translator.ts';

/** By it the request is known when it is pasted instead of an answer. */
const REQUEST_OPENING =
  "I'm setting up Noriva, my note-taking app, and I want it to know me. List everything you know about me: saved memories and what you've learned from our past chats.";

/** An answer without it may have been cut off. */
const IMPORT_END_MARKER = 'END OF LIST';

export const IMPORT_REQUEST = [
  REQUEST_OPENING,
  '',
  'Put the whole answer in one code block, under these headings:',
  'Who I am / Work and projects / People / Preferences / How I like answers',
  '',
  'One fact per line, starting with "- ". Add [YYYY-MM-DD] when you know the date. Keep my own wording. Leave out anything you\'re unsure about.',
  '',
  `End with the line: ${IMPORT_END_MARKER}`,
].join('\n');

export function isImportRequest(text: string): boolean {
  return text.includes(REQUEST_OPENING);
}

export function looksCutOff(text: string, source: ImportSource): boolean {
  return source !== 'other' && !text.includes(IMPORT_END_MARKER);
}

const NAMES: Readonly<Record<ImportSource, string>> = {
  chatgpt: 'ChatGPT',
  claude: 'Claude',
  gemini: 'Gemini',
  other: t('memory.import.other-source'),
};

export const SOURCES = IMPORT_SOURCES.map((value) => ({ value, label: NAMES[value] }));

/** An assistant's name within a sentence. */
export function assistantName(source: ImportSource): string {
  return source === 'other' ? t('memory.import.the-assistant') : NAMES[source];
}
