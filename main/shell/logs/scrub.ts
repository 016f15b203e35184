/** Takes secrets, paths and long identifiers out of a text before it leaves the process in a report. */

/** The last one is the back end's own desktop token. */
const TOKEN_PREFIXES = [
  'sk-ant-',
  'sk-',
  'ghp_',
  'github_pat_',
  'gho_',
  'xoxb-',
  'xoxa-',
  'xapp-',
  'xoxp-',
  'nrv_',
];
const SECRET = new RegExp(`\\b(?:(?:${TOKEN_PREFIXES.join('|')})[\\w.-]+|Bearer\\s+[\\w.~+/=-]+)`, 'g');

const WINDOWS_ROOT = String.raw`(?:\b[A-Za-z]:[\\/]|\\\\|~\\|(?<=^|[\s"'\`(\[=])\\(?=[^\s\\"'\`]))`;
const NAME = String.raw`[^\s"'\`\\/:]+`;
const FOLDER = String.raw`${NAME}(?: +(?!~)${NAME})*[\\/]`;
const FILE = String.raw`${NAME}(?: +${NAME})*?\.[A-Za-z0-9]{1,8}(?=[\s"'\`,;:.!?)\]]|$)`;
const LAST_WORDS = String.raw`[^\s"'\`]*(?: +(?:${WINDOWS_ROOT})?[^\s"'\`:<>|?*]+)*`;
const WINDOWS_PATH = `${WINDOWS_ROOT}(?:${FOLDER})*(?:${FILE}|${LAST_WORDS})`;
const PATH = new RegExp(
  [
    String.raw`"(?:/|~/|${WINDOWS_ROOT})[^"\n]*"`,
    String.raw`'(?:/|~/|${WINDOWS_ROOT})[^'\n]*'`,
    String.raw`~?/[^\s"'\`]+`,
    WINDOWS_PATH,
  ].join('|'),
  'g',
);

const OPAQUE_ID = /\b[\w-]{32,}\b/g;

/** Far more than is ever kept. Megabytes of what looks like a path overflow the stack of the pattern above. */
const LONGEST_READ = 20_000;

export function scrubSecrets(text: string): string {
  return text.replace(SECRET, '<secret>');
}

export function scrubText(text: string, limit = 120): string {
  const scrubbed = scrubSecrets(text.slice(0, LONGEST_READ))
    .replace(PATH, '<path>')
    .replace(OPAQUE_ID, '<id>')
    .replace(/\s+/g, ' ')
    .trim();
  return scrubbed.length > limit ? `${scrubbed.slice(0, limit - 1)}…` : scrubbed;
}
