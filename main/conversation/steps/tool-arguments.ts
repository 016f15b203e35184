/** What a tool call's arguments tell a person: the one text that says most, and who gets it. */
import { isRecord, type StoredRecord, trimmedText } from '../../base/values/stored-values.ts';
import { shortened } from '../../base/values/text.ts';

const SEARCH_KEYS = ['query', 'q', 'search_query'];
const DETAIL_KEYS = [
  ...SEARCH_KEYS,
  'subject',
  'title',
  'summary',
  'name',
  'channel',
  'text',
  'question',
  'prompt',
  'request',
  'message',
  'note',
];
const RECIPIENT_KEYS = ['recipient_email', 'to'];
const MAX_DETAIL = 160;

/** The text of a value, or of the first entry of a list. */
export function firstText(value: unknown): string | undefined {
  let first = value;
  while (Array.isArray(first)) first = first[0];
  return trimmedText(first);
}

/** The first line of the argument that says most. */
export function salient(args: StoredRecord): string | undefined {
  for (const key of DETAIL_KEYS) {
    const line = firstText(args[key])?.split('\n', 1)[0]?.trim();
    if (line && isMeaningful(line, key)) return shortened(line, MAX_DETAIL);
  }
}

export function recipient(args: StoredRecord): string | undefined {
  for (const key of RECIPIENT_KEYS) {
    const text = firstText(args[key]);
    if (text && isMeaningful(text, key)) return text;
  }
}

/** Ids and addresses say nothing to a person, nor does a search made of operators. */
function isMeaningful(text: string, key: string): boolean {
  const isId = /^(?:[A-Za-z]+:[\w-]{8,}|[\w-]{16,})$/.test(text);
  const isOperatorSearch = SEARCH_KEYS.includes(key) && /(?:^|\s)[A-Za-z_]+:\S/.test(text);
  return !isId && !isOperatorSearch && !/^https?:\/\//i.test(text);
}

const NAME_KEYS = ['title', 'name', 'filename', 'display_name'];

/** The name that a response gives to what was opened, at most some levels of records down. */
export function nameIn(response: StoredRecord, levels = 2): string | undefined {
  for (const key of NAME_KEYS) {
    const name = trimmedText(response[key]);
    if (name) return name;
  }
  if (levels === 0) return undefined;
  for (const value of Object.values(response)) {
    const name = isRecord(value) ? nameIn(value, levels - 1) : undefined;
    if (name) return name;
  }
}
