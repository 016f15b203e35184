/** The account's user and settings, and the words that transcription should know. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import type { MainChat } from '../../library/records/main-chat.ts';
import type { Vocabulary, VocabularyTerm } from '../../library/settings/account-settings.ts';
import type { TodoCollection, TodoCollectionKey } from '../../library/settings/todo-settings.ts';
import { isAccountDictationSettings } from '../dictation/account-settings.ts';
import { type Call, del, get, nothing, patch, post, put, whole } from './operation.ts';
import { isStatus } from './quarro-api-error.ts';

/** The settings that the account's devices share. Each area reads its own extras. */
export type SettingsExtras = StoredRecord;

export interface UserSettings extends StoredRecord {
  mainChat?: MainChat | null;
  extras?: SettingsExtras | null;
}

export interface AudioStorage {
  audioKeepOn: unknown;
  audioRetention: unknown;
}

export const users = {
  /** Has the back end read the sign-in provider's profile again. */
  syncUserProfile: put('/users', () => ({ body: {} }), nothing),
  getUserSettings: get('/users/settings', () => ({}), whole<UserSettings>),
  getSettingsExtras: get(
    '/users/settings',
    () => ({}),
    (answer: UserSettings) => answer.extras ?? {},
  ),
  getCurrentConversation: get(
    '/users/settings',
    () => ({}),
    (answer: UserSettings) => answer.extras?.ringTarget ?? null,
  ),
  /** The extras given are merged into those that are there. */
  patchSettingsExtras: patch('/users/settings', (extras: object) => ({ body: { extras } }), nothing),
  /** What the back end saved; none when it could not, or answers with anything else. */
  putDictationSettings: put(
    '/users/settings/dictation',
    (body: object) => ({ body }),
    (answer: unknown) => (isAccountDictationSettings(answer) ? answer : null),
    () => null,
  ),
  setInboxCollection: put(
    '/users/settings/inbox-collection',
    (change: Partial<Record<TodoCollectionKey, boolean>>) => ({ body: change }),
    whole<TodoCollection>,
  ),
  setAudioStorage: put(
    '/users/settings/audio-storage',
    (change: Partial<AudioStorage>) => ({ body: change }),
    whole<AudioStorage>,
  ),
};

export const userCreation = {
  getUser: get('/users', () => ({}), whole<unknown>),
  createUser: post('/users', () => ({ body: {} }), nothing),
};

/** Makes the account's user unless there is one. Another device may be making it at the same time. */
export async function ensureUser(call: Call): Promise<void> {
  try {
    await call(userCreation.getUser);
    return;
  } catch (failure) {
    if (!isStatus(failure, 404)) throw failure;
  }
  try {
    await call(userCreation.createUser);
  } catch (failure) {
    if (!isStatus(failure, 409)) throw failure;
    await call(userCreation.getUser);
  }
}

export const vocabulary = {
  listVocabulary: get('/users/transcription-vocabulary', () => ({}), whole<Vocabulary>),
  addVocabularyTerm: post(
    '/users/transcription-vocabulary',
    (term: string) => ({ body: { term } }),
    whole<VocabularyTerm>,
  ),
  renameVocabularyTerm: patch(
    '/users/transcription-vocabulary/{termId}',
    (termId: string, term: string) => ({ path: { termId }, body: { term } }),
    whole<VocabularyTerm>,
  ),
  removeVocabularyTerm: del(
    '/users/transcription-vocabulary/{termId}',
    (termId: string) => ({ path: { termId } }),
    nothing,
  ),
};
