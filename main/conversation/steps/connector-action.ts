import { nameByWord } from '../../base/values/text.ts';

/**
 * The names of connector actions, such as GMAIL_SEND_EMAIL, read into an app, a verb and an object. The object
 * is English; languages in which it would stand out leave it away.
 */
const BRANDS = new Map(
  [
    'Gmail',
    'Google Calendar',
    'Google Drive',
    'Google Docs',
    'Google Sheets',
    'Google Meet',
    'Google Tasks',
    'Slack',
    'Notion',
    'Linear',
    'GitHub',
    'LinkedIn',
    'Twitter',
    'Outlook',
    'WhatsApp',
    'HubSpot',
    'YouTube',
    'Airtable',
    'OneDrive',
    'Microsoft',
    'DocuSign',
  ].map((name) => [brandKey(name), name]),
);

function brandKey(word: string): string {
  return word.replace(/[ _-]/g, '').toUpperCase();
}

const VERBS = {
  search: 'SEARCH FIND QUERY',
  lookup: 'LOOKUP',
  check: 'FETCH LIST',
  open: 'GET READ RETRIEVE',
  create: 'CREATE',
  add: 'ADD INSERT',
  send: 'SEND REPLY FORWARD POST',
  update: 'UPDATE EDIT MODIFY PATCH SET',
  delete: 'DELETE TRASH',
  remove: 'REMOVE',
  archive: 'ARCHIVE',
  share: 'SHARE',
  schedule: 'SCHEDULE',
  upload: 'UPLOAD',
  download: 'DOWNLOAD',
  run: 'RUN EXECUTE',
} as const;
export type ActionVerb = keyof typeof VERBS;

const verbByWord = nameByWord(VERBS);
const PLURAL_VERBS: readonly ActionVerb[] = ['search', 'check'];
const SINGLE_VERBS: readonly ActionVerb[] = [
  'create',
  'add',
  'send',
  'update',
  'delete',
  'archive',
  'remove',
  'share',
  'schedule',
  'open',
];
const UNCOUNTABLE = ['news', 'series', 'metadata', 'feedback', 'information'];

export interface ConnectorAction {
  app: string;
  verb?: ActionVerb;
  /** In English, with its article or plural; may be empty. */
  object: string;
}

/** An app by its brand, or by the word for it with a capital. */
export function appName(word: string): string {
  return BRANDS.get(brandKey(word)) ?? word.charAt(0).toUpperCase() + word.slice(1).toLowerCase();
}

/** The verb stands first or last among the words after the app. */
export function parseSlug(slug: string): ConnectorAction | undefined {
  const [app, ...words] = slug.split('_').filter(Boolean);
  if (!app || words.length === 0) return undefined;
  const first = verbByWord.get(words[0]?.toUpperCase() ?? '');
  const verb = first ?? verbByWord.get(words.at(-1)?.toUpperCase() ?? '');
  const objectWords = first ? words.slice(1) : verb ? words.slice(0, -1) : words;
  return { app: appName(app), verb, object: phrase(objectWords.join(' ').toLowerCase(), verb) };
}

/** Behind these words stands whom or what the action reaches, which is never counted: "a label to issue". */
const PREPOSITION = /(?:^| )(?:to|from|by|for|in|on|with|of|as) /;

function phrase(object: string, verb: ActionVerb | undefined): string {
  if (!object || !verb) return object;
  if (PLURAL_VERBS.includes(verb) && object.endsWith('s')) return object;
  const end = object.search(PREPOSITION);
  const noun = end < 0 ? object : object.slice(0, end);
  return counted(noun, verb) + object.slice(noun.length);
}

function counted(noun: string, verb: ActionVerb): string {
  if (!noun || /^(?:an?|the) /.test(noun)) return noun;
  if (PLURAL_VERBS.includes(verb)) return plural(noun);
  const isCountable = !UNCOUNTABLE.includes(noun.slice(noun.lastIndexOf(' ') + 1));
  if (!SINGLE_VERBS.includes(verb) || !isCountable) return noun;
  const one = singular(noun);
  return `${/^(?:[aeio]|u(?!ni|rl|s))/.test(one) ? 'an' : 'a'} ${one}`;
}

function plural(noun: string): string {
  if (noun.endsWith('s')) return noun;
  return `${noun.replace(/(?<=[^aeiou])y$/, 'ie').replace(/(?<=x|ch|sh)$/, 'e')}s`;
}

/** The letters before an ending tell "companies" from "movies" and "branches" from "caches". */
function singular(noun: string): string {
  if (/(?:ss|us|is)$/.test(noun)) return noun;
  return noun
    .replace(/(?<=[clnrt])ies$/, 'ys')
    .replace(/(?<=ss|x|sh|[nrt]ch)es$/, 's')
    .replace(/s$/, '');
}
