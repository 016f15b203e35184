import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';

/** One setting as every screen of the window reads it. The key also names it in what the core keeps. */
export interface SettingRead<Value = unknown> {
  key: string;
  load: (api: BridgeObject) => Promise<Value>;
}

/** The core keeps its catalog under the same key when it reads it ahead. */
export const CONNECTORS_CACHE_KEY = 'noriva-ai:connectors';

export const SETTING_READS = {
  plan: read('settings:plan', ({ account }) => account.plan()),
  audioStorage: read('settings:audio-storage', ({ account }) => account.audio.get()),
  accountExits: read('settings:account-exits', ({ account }) => account.exits()),
  people: read('settings:people', ({ people }) => people.list()),
  vocabulary: read('vocabulary', ({ account }) => account.vocabulary.list()),
  todoCollection: read('todo-collection', ({ todoSettings }) => todoSettings.getCollection()),
  todoMode: read('todo-mode', ({ todoSettings }) => todoSettings.getMode()),
  todoSort: read('todo-sort', ({ todoSettings }) => todoSettings.getSort()),
  approvals: read('noriva-ai:approvals', ({ todoSettings }) => todoSettings.getApprovals()),
  instructions: read('noriva-ai:instructions', ({ account }) => account.instructions.get()),
  transcriptionLanguage: read('settings:transcription-language', ({ account }) =>
    account.transcriptionLanguage.get(),
  ),
  aiDataSharing: read('settings:ai-data-sharing', ({ account }) => account.aiDataSharing.get()),
  memory: read('noriva-ai:memory', ({ account }) => account.memory.get()),
  weeklyLetter: read('noriva-ai:weekly-letter', ({ weeklyLetter }) => weeklyLetter.get()),
  automations: read('noriva-ai:automations', ({ automations }) => automations.list()),
  connectors: read(CONNECTORS_CACHE_KEY, ({ connectors }) => connectors.catalog()),
};

export const ALL_SETTING_READS: readonly SettingRead[] = Object.values(SETTING_READS);

function read<Value>(key: string, load: SettingRead<Value>['load']): SettingRead<Value> {
  return { key, load };
}
