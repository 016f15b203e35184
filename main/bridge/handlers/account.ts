/*
 * Connects the account requests of a page to the services behind them. `accountHandlers` returns
 * one handler per operation; a handler checks the arguments it takes and passes the results on, so
 * a failing check throws before the service is called. The name and the photo go to `profile`,
 * everything else to `account`. `handle` leaves out who asked, so nothing here depends on the
 * window. The checks below the handlers cover shapes particular to the account and keep no state.
 */
import { present } from '../../base/values/stored-values.ts';
import { AUDIO_KEEP_ON, AUDIO_RETENTION, type AudioChoices } from '../../library/records/meeting-audio.ts';
import { INSTRUCTION_CARDS, INSTRUCTIONS_MAX_LENGTH } from '../../library/settings/account-settings.ts';
import {
  IMPORT_SOURCES,
  type ImportLines,
  type ImportRequest,
  MEMORY_VIEWS,
  type MemoryMutation,
  type SavedPart,
} from '../../library/settings/ai-memory.ts';
import { TRANSCRIPTION_LANGUAGE_CODES } from '../../library/settings/transcription-languages.ts';
import {
  boundedString,
  fail,
  flag,
  list,
  oneOf,
  optional,
  optionalGeneration,
  record,
  shortText,
  trimmed,
  uuid,
} from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import {
  MAX_IMPORT_LINE,
  MAX_IMPORT_LINES,
  MAX_MEMORY_TEXT,
  MAX_NAME_PART,
  MAX_PHOTO_BYTES,
  MAX_TERM,
} from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Account = typeof IpcInvoke.account;
type AccountService = ServiceOf<Account>;
/**
 * Cuts the service in two: `AccountDeps` leaves these names out of `account` and picks the same
 * ones for `profile`, so an operation belongs to exactly one of them.
 */
type ProfileOperation = 'setName' | 'setPhoto';

export interface AccountDeps {
  account: Omit<AccountService, ProfileOperation>;
  profile: Pick<AccountService, ProfileOperation>;
}

export function accountHandlers({ account, profile }: AccountDeps): Handlers<Account> {
  // The families are taken from `account` once, when the handlers are made. Their methods are
  // still called on the family's object, which keeps their `this`.
  const { vocabulary, instructions, transcriptionLanguage, aiDataSharing, memory, audio } = account;
  return {
    plan: handle(() => account.plan()),
    managePlan: handle(() => account.managePlan()),
    exits: handle(() => account.exits()),
    setName: handle((first, last) => profile.setName(namePart(first), namePart(last))),
    setPhoto: handle((picture, preview) => profile.setPhoto(photo(picture), photoPreview(preview))),
    vocabulary: {
      list: handle(() => vocabulary.list()),
      add: handle((word) => vocabulary.add(term(word))),
      rename: handle((id, word) => vocabulary.rename(uuid(id), term(word))),
      remove: handle((id) => vocabulary.remove(uuid(id))),
    },
    instructions: {
      get: handle(() => instructions.get()),
      set: handle((card, text) =>
        instructions.set(
          oneOf(card, INSTRUCTION_CARDS, 'card'),
          shortText(text, INSTRUCTIONS_MAX_LENGTH, 'instructions'),
        ),
      ),
    },
    transcriptionLanguage: {
      get: handle(() => transcriptionLanguage.get()),
      set: handle((code) => transcriptionLanguage.set(oneOf(code, TRANSCRIPTION_LANGUAGE_CODES, 'language'))),
    },
    aiDataSharing: {
      get: handle(() => aiDataSharing.get()),
      set: handle((granted) => aiDataSharing.set(flag(granted, 'choice'))),
    },
    memory: {
      get: handle(() => memory.get()),
      save: handle((change) => memory.save(memoryMutation(change))),
      previewImport: handle((source) => memory.previewImport(importRequest(source))),
      addImported: handle((lines) => memory.addImported(importToAdd(lines))),
      forget: handle((cursor) =>
        memory.forget(optional(cursor, (given) => boundedString(given, 4096, 'cursor'))),
      ),
    },
    audio: {
      get: handle(() => audio.get()),
      set: handle((change, generation) => audio.set(audioPatch(change), optionalGeneration(generation))),
      chooseRetention: handle((period) => audio.chooseRetention(oneOf(period, AUDIO_RETENTION, 'period'))),
      setPrivacyMode: handle((on, generation) =>
        audio.setPrivacyMode(flag(on, 'state'), optionalGeneration(generation)),
      ),
    },
  };
}

/**
 * May be empty after trimming, so one part of a name can be left blank.
 */
function namePart(value: unknown): string {
  return shortText(trimmed(value), MAX_NAME_PART, 'name');
}

function term(value: unknown): string {
  return shortText(value, MAX_TERM, 'word');
}

function memoryMutation(value: unknown): MemoryMutation {
  const { intent, parts, baseVersionId, view } = record(value, 'memory change');
  if (intent !== 'save_view' || !Array.isArray(parts)) return fail('memory change');
  // Checked before the id and the view, so a bad passage decides the error text. `Array.from` also
  // visits holes, which then fail as passages.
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
  // Three cases stay apart: null stays null, a record passes with its contents unread, and a
  // source left out gives `undefined`. Any other value fails.
  const source = part.source === null ? null : optional(part.source, (given) => record(given, 'source'));
  const content = shortText(part.content, MAX_MEMORY_TEXT, 'memory passage');
  // Without a source the key is missing altogether, so that it can't be mistaken for a null one.
  return source === undefined ? { content } : { content, source };
}

function importRequest(value: unknown): ImportRequest {
  const { source, text } = record(value, 'import');
  return {
    source: oneOf(source, IMPORT_SOURCES, 'source'),
    text: boundedString(text, MAX_MEMORY_TEXT, 'text'),
  };
}

function importToAdd(value: unknown): ImportLines {
  const given = record(value, 'import');
  // `name` is what the error shows for the list and for its lines: one empty line in `vocabulary`
  // fails as "Invalid words." A list may be empty, but none may be missing.
  const lines = (entries: unknown, name: string) =>
    list(entries, { most: MAX_IMPORT_LINES }, name, (line) => boundedString(line, MAX_IMPORT_LINE, name));
  return {
    about: lines(given.about, 'notes'),
    instructions: lines(given.instructions, 'instructions'),
    vocabulary: lines(given.vocabulary, 'words'),
  };
}

/**
 * Fields other than the two are passed over, where `changeOf` would refuse them. Null fails for
 * both, since `optional` skips just `undefined`.
 */
function audioPatch(value: unknown): Partial<AudioChoices> {
  const { keepOn, retention } = record(value, 'audio choice');
  const change = present<Partial<AudioChoices>>({
    keepOn: optional(keepOn, (given) => oneOf(given, AUDIO_KEEP_ON, 'choice')),
    retention: optional(retention, (given) => oneOf(given, AUDIO_RETENTION, 'period')),
  });
  return Object.keys(change).length > 0 ? change : fail('audio choice');
}

function photo(value: unknown): Uint8Array {
  // `byteLength` counts the bytes of the view itself, not of a larger buffer it may sit in.
  const fits = value instanceof Uint8Array && value.byteLength >= 1 && value.byteLength <= MAX_PHOTO_BYTES;
  return fits ? value : fail('photo');
}

const JPEG_DATA_URL = /^data:image\/jpeg;base64,[A-Za-z0-9+/=]+$/;

function photoPreview(value: unknown): string {
  // Base64 writes 3 bytes as 4 characters, so 3,000 bytes take 4,000, well within the 6,000 that
  // twice the bytes would allow. The length is tested first, which keeps longer text from the
  // pattern.
  const isPreview =
    typeof value === 'string' && value.length <= 2 * MAX_PHOTO_BYTES && JPEG_DATA_URL.test(value);
  return isPreview ? value : fail('photo');
}
