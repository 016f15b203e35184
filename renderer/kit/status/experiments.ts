/** What the account may try: features that come and go without a new version. */
import { useCallback } from 'react';
import type { ExperimentsState } from '../../../main/shell/features/experiments-state.ts';
import { useApi, useMemory } from '../api.tsx';
import { recall } from '../data/read-cache.ts';
import { useCoreState } from './core-state.ts';

export type ExperimentFlags = ExperimentsState['flags'];

/** The companion agent's row in the first run. */
export const TOVRA_GADGET = 'experimental.tovraGadget';
/** Choosing an agent where something is asked or handed over. */
export const AGENT_AUTO_ROUTING = 'experimental.agentAutoRouting';
export const SESSION_SHARE = 'experimental.sessionShare';
export const TODO_ATTACHMENTS = 'experimental.todoAttachments';
export const SESSION_ATTACHMENTS = 'experimental.sessionAttachments';
export const PROPOSALS = 'experimental.proposals';
/** The one flag that hides: the weekly use of the AI is shown unless this is false. */
export const AI_USAGE_WEEK = 'experimental.aiUsageWeek';
export const GROUP_CHAT = 'experimental.groupChat';
export const MAIN_CHAT_ANY_THREAD = 'experimental.mainChatAnyThread';
export const SCHEDULED_TASKS = 'experimental.scheduledTasks';
export const MEMORY = 'experimental.memory';
export const SUMMARY_INSTRUCTIONS = 'experimental.summaryInstructions';
export const MEMORY_IMPORT_EXPORT = 'experimental.memoryImportExport';
export const WEEKLY_LETTER = 'experimental.weeklyLetter';
/** The choice not to keep audio. */
export const AUDIO_DONT_KEEP = 'experimental.audioDontKeep';
export const ACTIVITY_STREAKS = 'experimental.activityStreaks';
export const THANKSGIVING_SPLASH = 'experimental.thanksgivingSplash';
/** The people features, and the three that build on them: guesses, voices and contacts. */
export const CONTEXT_LAYER = 'context_layer';
export const CONTEXT_LAYER_INFERENCE = 'context_layer_inference';
export const CONTEXT_LAYER_VOICE = 'context_layer_voice';
export const CONTEXT_LAYER_CONTACTS = 'context_layer_contacts';
export const DICTATION = 'experimental.dictation';

/** Until it is known what is on, nothing is. */
export const CLOSED: ExperimentsState = { meetingCapture: false, flags: {}, announcements: [] };

export const EXPERIMENTS_KEY = 'experiments';

/** Absent until it is known, for a screen that must tell a feature that is off from one not heard of yet. */
export function useExperimentsAnswer(): ExperimentsState | undefined {
  return useCoreState(EXPERIMENTS_KEY, useApi().experiments, undefined);
}

export function useExperiments(): ExperimentsState {
  return useExperimentsAnswer() ?? CLOSED;
}

/** For something that happens later than it is drawn: asks what is on by then. */
export function useLatestExperiments(): () => ExperimentsState | undefined {
  const memory = useMemory();
  return useCallback(() => recall<ExperimentsState>(memory, EXPERIMENTS_KEY)?.data, [memory]);
}
