import { nameByWord } from '../values/text.ts';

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

function phrase(object: string, verb: ActionVerb | undefined): string {
  if (!object || !verb) return object;
  if (PLURAL_VERBS.includes(verb)) return object.endsWith('s') ? object : `${object}s`;
  const isCountable = !UNCOUNTABLE.includes(object.slice(object.lastIndexOf(' ') + 1));
  if (!SINGLE_VERBS.includes(verb) || !isCountable) return object;
  const singular = /(?:ss|us|is)$/.test(object) ? object : object.replace(/s$/, '');
  return `${/^[aeiou]/i.test(singular) ? 'an' : 'a'} ${singular}`;
}
