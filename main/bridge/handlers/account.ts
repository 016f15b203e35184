import { INSTRUCTION_CARDS, INSTRUCTIONS_MAX_LENGTH } from '../../library/account-settings.ts';
import { AUDIO_RETENTION } from '../../library/meeting-audio.ts';
import { TRANSCRIPTION_LANGUAGE_CODES } from '../../library/transcription-languages.ts';
import {
  audioPatch,
  importRequest,
  importToAdd,
  memoryMutation,
  photo,
  photoPreview,
} from '../checks/account.ts';
import {
  boundedString,
  flag,
  oneOf,
  optional,
  optionalGeneration,
  shortText,
  trimmed,
  uuid,
} from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import { MAX_NAME_PART, MAX_TERM } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Account = typeof IpcInvoke.account;
type AccountService = ServiceOf<Account>;
type ProfileOperation = 'setName' | 'setPhoto';

export interface AccountDeps {
  account: Omit<AccountService, ProfileOperation>;
  profile: Pick<AccountService, ProfileOperation>;
}

export function accountHandlers({ account, profile }: AccountDeps): Handlers<Account> {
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

function namePart(value: unknown): string {
  return shortText(trimmed(value), MAX_NAME_PART, 'name');
}

function term(value: unknown): string {
  return shortText(value, MAX_TERM, 'word');
}
