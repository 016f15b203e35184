/*
 * Declares the requests behind a user's account settings: plan, name and photo, vocabulary,
 * instructions, transcription language, data sharing, AI memory and meeting audio. Each entry
 * joins a call signature, which serves the type checker and is gone at run time, to a count of its
 * parameters, which is still there. The nested groups put reads beside the writes for the same
 * setting. Many of the writes answer with a `WriteResult` instead of nothing, so a caller has an
 * outcome to look at before it shows the new value.
 */
import type {
  AudioChoices,
  AudioRetention,
  AudioState,
  RetentionOutcome,
} from '../../library/records/meeting-audio.ts';
import type { WriteResult } from '../../library/records/write-result.ts';
import type {
  InstructionCard,
  Instructions,
  SettingsExits,
  Vocabulary,
  VocabularyTerm,
} from '../../library/settings/account-settings.ts';
import type {
  ForgetProgress,
  ImportAddResult,
  ImportLines,
  ImportPreview,
  ImportRequest,
  MemoryMutation,
  MemoryPage,
  MemorySaved,
} from '../../library/settings/ai-memory.ts';
import type { PlanSummary } from '../../library/settings/plan-summary.ts';
import { request } from './operation.ts';

/**
 * The number counts optional parameters too: `audio.set` takes a change and an optional generation
 * and says 2, and `memory.forget` has just an optional cursor and says 1. A signature that gains
 * or loses a parameter needs its number changed in the same edit. `audio.set` takes a partial
 * record, so a caller names only the choices it wants to change. `memory.forget` can be called
 * without a cursor and answers with progress, so a caller must read that answer and not take the
 * return itself as the end.
 */
export const account = {
  plan: request<() => PlanSummary>(0),
  /** Whether a page opened for it. */
  managePlan: request<() => boolean>(0),
  exits: request<() => SettingsExits>(0),
  setName: request<(firstName: string, lastName: string) => void>(2),
  /** A JPEG, and a data address of it to show meanwhile. */
  setPhoto: request<(picture: Uint8Array, preview: string) => void>(2),
  vocabulary: {
    list: request<() => Vocabulary>(0),
    add: request<(word: string) => WriteResult<VocabularyTerm>>(1),
    rename: request<(termId: string, word: string) => WriteResult<VocabularyTerm>>(2),
    remove: request<(termId: string) => void>(1),
  },
  instructions: {
    get: request<() => Instructions>(0),
    set: request<(card: InstructionCard, text: string) => WriteResult<string>>(2),
  },
  transcriptionLanguage: {
    get: request<() => string>(0),
    set: request<(code: string) => WriteResult<string>>(1),
  },
  aiDataSharing: {
    get: request<() => boolean>(0),
    set: request<(granted: boolean) => WriteResult<boolean>>(1),
  },
  memory: {
    get: request<() => MemoryPage>(0),
    save: request<(change: MemoryMutation) => MemorySaved>(1),
    previewImport: request<(source: ImportRequest) => WriteResult<ImportPreview>>(1),
    addImported: request<(lines: ImportLines) => ImportAddResult>(1),
    forget: request<(cursor?: string) => ForgetProgress>(1),
  },
  audio: {
    get: request<() => AudioState>(0),
    set: request<(change: Partial<AudioChoices>, generation?: number) => WriteResult<AudioChoices>>(2),
    chooseRetention: request<(period: AudioRetention) => WriteResult<RetentionOutcome>>(1),
    setPrivacyMode: request<(on: boolean, generation?: number) => WriteResult<AudioChoices>>(2),
  },
};
