/*
 * Turns what a page sends about memory, imports, audio choices and photos into the typed values
 * that the library takes. Each exported function takes an unknown value, reads the fields it knows
 * and builds its result from them, or hands on the value itself when that is one plain piece. What
 * doesn't fit ends in a failure that names the part. The functions share no state and can be
 * called in any order.
 */
import { present } from '../../conversation/values/stored-values.ts';
import {
  IMPORT_SOURCES,
  type ImportLines,
  type ImportRequest,
  MEMORY_VIEWS,
  type MemoryMutation,
  type SavedPart,
} from '../../library/ai-memory.ts';
import { AUDIO_KEEP_ON, AUDIO_RETENTION, type AudioChoices } from '../../library/meeting-audio.ts';
import { MAX_IMPORT_LINE, MAX_IMPORT_LINES, MAX_MEMORY_TEXT, MAX_PHOTO_BYTES } from '../limits.ts';
import { boundedString, fail, list, oneOf, optional, record, shortText, uuid } from './values.ts';

export function memoryMutation(value: unknown): MemoryMutation {
  const { intent, parts, baseVersionId, view } = record(value, 'memory change');
  // The list is tested here because Array.from also takes other things: a text would be split into
  // its characters.
  if (intent !== 'save_view' || !Array.isArray(parts)) return fail('memory change');
  // Array.from visits holes too, so a gap in the list reaches memoryPart as undefined and isn't
  // skipped.
  const passages = Array.from(parts, memoryPart);
  return {
    intent,
    baseVersionId: uuid(baseVersionId),
    view: oneOf(view, MEMORY_VIEWS, 'view'),
    parts: passages,
  };
}

/** The source goes back as it came: the back end alone knows what it may hold. */
function memoryPart(value: unknown): SavedPart {
  const part = record(value, 'memory passage');
  // Three cases: null stays null, a source that is given must be a record, and an absent one stays
  // undefined.
  const source = part.source === null ? null : optional(part.source, (given) => record(given, 'source'));
  const content = shortText(part.content, MAX_MEMORY_TEXT, 'memory passage');
  // Without a source the key is left out, which keeps "not given" apart from a source sent as
  // null.
  return source === undefined ? { content } : { content, source };
}

export function importRequest(value: unknown): ImportRequest {
  const { source, text } = record(value, 'import');
  return {
    source: oneOf(source, IMPORT_SOURCES, 'source'),
    text: boundedString(text, MAX_MEMORY_TEXT, 'text'),
  };
}

export function importToAdd(value: unknown): ImportLines {
  const given = record(value, 'import');
  // The name stands for the list and for its lines alike, so a failure tells which of the three
  // lists was wrong.
  const lines = (entries: unknown, name: string) =>
    list(entries, { most: MAX_IMPORT_LINES }, name, (line) => boundedString(line, MAX_IMPORT_LINE, name));
  return {
    about: lines(given.about, 'notes'),
    instructions: lines(given.instructions, 'instructions'),
    vocabulary: lines(given.vocabulary, 'words'),
  };
}

export function audioPatch(value: unknown): Partial<AudioChoices> {
  const { keepOn, retention } = record(value, 'audio choice');
  const change = present<Partial<AudioChoices>>({
    keepOn: optional(keepOn, (given) => oneOf(given, AUDIO_KEEP_ON, 'choice')),
    retention: optional(retention, (given) => oneOf(given, AUDIO_RETENTION, 'period')),
  });
  // A patch with no field left is refused and not handed on as a change of nothing.
  return Object.keys(change).length > 0 ? change : fail('audio choice');
}

export function photo(value: unknown): Uint8Array {
  // An empty picture is refused as well as one that is too large.
  const fits = value instanceof Uint8Array && value.byteLength >= 1 && value.byteLength <= MAX_PHOTO_BYTES;
  return fits ? value : fail('photo');
}

const JPEG_DATA_URL = /^data:image\/jpeg;base64,[A-Za-z0-9+/=]+$/;

export function photoPreview(value: unknown): string {
  // Base64 writes three bytes as four characters, so 300 bytes take 400 and stay below twice the
  // byte limit. The length is tested before the pattern has to read the text.
  const isPreview =
    typeof value === 'string' && value.length <= 2 * MAX_PHOTO_BYTES && JPEG_DATA_URL.test(value);
  return isPreview ? value : fail('photo');
}
