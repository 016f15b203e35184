import { t } from '../../kit/translator.ts';
import { readFileText } from '../frame/viewer.ts';

const MAX_JSON_BYTES = 5 * 1024 * 1024;

/** A class of its own, so that nobody compares two of them value by value. */
export class JsonDocument {
  constructor(readonly value: unknown) {}
}

/** Why a file is shown as text. */
export interface NoTree {
  note: string;
}

const TOO_LARGE: NoTree = { note: t('files.too-large-tree') };

export async function loadJson(url: string, size = 0): Promise<JsonDocument | NoTree> {
  if (size > MAX_JSON_BYTES) return TOO_LARGE;
  const { text, truncated } = await readFileText(url, MAX_JSON_BYTES);
  if (truncated) return TOO_LARGE;
  try {
    return new JsonDocument(JSON.parse(text));
  } catch {
    return { note: t('files.not-json') };
  }
}
