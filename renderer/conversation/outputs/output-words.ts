/** How a file that an agent made is described: its type, where it is, what it holds. */
import { entryOf } from '../../../main/base/values/stored-values.ts';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import { outputKind } from '../../../main/conversation/files/conversation-files.ts';
import { extensionOf, fileKind } from '../../../main/conversation/files/file-kinds.ts';
import type { OutputInfo } from '../../../main/files/output-info.ts';
import { KIND_ICON } from '../../kit/files/file-kind.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { formatBytes } from '../../kit/formats/time.ts';
import type { PictureName } from '../../kit/icons/icons.ts';
import { t } from '../../kit/translator.ts';

type TypedFile = Pick<AgentOutput, 'name' | 'mime'>;

export type OutputStatus = 'ok' | 'uploading' | 'large' | 'missing';

/**
 * Holds the kinds whose name doesn't hang on the extension; `outputTypeName` deals with image,
 * code and other before it looks here.
 */
const KIND_NAME = {
  pdf: 'PDF',
  html: 'HTML',
  markdown: 'Markdown',
  csv: 'CSV',
  audio: t('files.kind.audio'),
  video: t('files.kind.video'),
};

/**
 * Consulted for kind 'code' only. An extension that isn't listed is named as plain text.
 */
const LANGUAGE_NAME = {
  ts: 'TypeScript',
  tsx: 'TSX',
  js: 'JavaScript',
  jsx: 'JSX',
  mjs: 'JavaScript',
  py: 'Python',
  rb: 'Ruby',
  go: 'Go',
  rs: 'Rust',
  java: 'Java',
  kt: 'Kotlin',
  swift: 'Swift',
  c: 'C',
  cpp: 'C++',
  cs: 'C#',
  sh: 'Shell',
  sql: 'SQL',
  css: 'CSS',
  json: 'JSON',
  yaml: 'YAML',
  yml: 'YAML',
  toml: 'TOML',
  xml: 'XML',
  txt: t('files.made.text'),
  log: t('files.made.text'),
};

/**
 * Consulted for kind 'other' only. An extension that isn't listed is shown in capitals.
 */
const OTHER_NAME = {
  key: 'Keynote',
  pptx: 'PowerPoint',
  ppt: 'PowerPoint',
  docx: 'Word',
  doc: 'Word',
  pages: 'Pages',
  xlsx: 'Excel',
  xls: 'Excel',
  numbers: 'Numbers',
  zip: 'Zip',
};

/**
 * Kind 'other' has no glyph here, as `outputIcon` finds one through `fileKind`. The `as const`
 * keeps the literal names, which the return type PictureName asks for.
 */
const KIND_GLYPH = {
  image: 'fileImage',
  pdf: 'filePdf',
  html: 'fileCode',
  markdown: 'fileDocument',
  csv: 'fileSpreadsheet',
  code: 'fileCode',
  audio: 'fileAudio',
  video: 'fileVideo',
} as const;

export function outputTypeName(file: TypedFile): string {
  const kind = outputKind(file);
  const extension = extensionOf(file.name);
  // A name without an extension gives an empty string, which `||` replaces with the general word.
  if (kind === 'image') return extension.toUpperCase() || t('files.kind.image');
  if (kind === 'code') return entryOf(LANGUAGE_NAME, extension) ?? t('files.made.text');
  // Only the table's own keys count: a.key reads "Keynote", but a.constructor reads "CONSTRUCTOR"
  // and not the function that every object inherits.
  if (kind === 'other')
    return entryOf(OTHER_NAME, extension) ?? (extension.toUpperCase() || t('files.kind.default'));
  // The branches above leave only the kinds that KIND_NAME lists, so a new kind needs an entry
  // there or a branch here.
  return KIND_NAME[kind];
}

export function outputIcon(file: TypedFile): PictureName {
  const kind = outputKind(file);
  return kind === 'other' ? KIND_ICON[fileKind(file.name, file.mime)] : KIND_GLYPH[kind];
}

type Stored = Pick<AgentOutput, 'state'>;

/** Whether its content can be had on this computer. */
export function hasBytes({ state }: Stored, info?: OutputInfo): boolean {
  return info?.here === 'local' || state === 'stored';
}

/** A file that left its folder isn't missing while a copy of it is stored. */
export function outputStatus(output: Stored, info?: OutputInfo): OutputStatus {
  const { state } = output;
  const isLost = info?.here === 'gone' || state === 'gone';
  // Loss is judged before the upload: a pending file that is gone from its folder reads as
  // missing. A file with state 'gone' that is found locally is 'ok', and so is a stored one whose
  // folder copy is gone.
  if (isLost && !hasBytes(output, info)) return 'missing';
  if (state === 'pending') return 'uploading';
  return state === 'large' ? 'large' : 'ok';
}

/**
 * Gives undefined for 'ok', so that a caller can fall back on `outputMeta` with `??`. Only the
 * missing state is worded differently for a chip and a row.
 */
export function outputStateLine(
  { bytes }: Pick<AgentOutput, 'bytes'>,
  status: OutputStatus,
  where: 'chip' | 'row',
): string | undefined {
  if (status === 'uploading') return t('files.made.uploading');
  // Drops an empty decimal: 2,097,152 bytes read "2 MB", while 2,202,010 keep "2.1 MB".
  if (status === 'large') return t('files.made.large', { size: formatBytes(bytes).replace('.0 ', ' ') });
  if (status === 'missing')
    return where === 'chip' ? onThis(t('files.made.gone-here')) : t('files.made.gone');
}

export function outputMeta(output: TypedFile & Pick<AgentOutput, 'bytes'>, info?: OutputInfo): string {
  // Counts are used only for a file found locally, pages before rows; without either, the size
  // stands in their place.
  const held =
    info?.here === 'local' ? (counted('pages', info.pages) ?? counted('rows', info.rows)) : undefined;
  return `${outputTypeName(output)} · ${held ?? formatBytes(output.bytes)}`;
}

function counted(what: 'pages' | 'rows', count: number | undefined): string | undefined {
  // `count` is the bare number for the wording and `total` the same number with its digits
  // grouped: 1200 rows read "1,200 rows", and 1 page reads "1 page".
  return count === undefined
    ? undefined
    : t(`files.made.${what}`, { count, total: count.toLocaleString('en-US') });
}
