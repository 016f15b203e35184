/** The names under which the back end switches features on for an account: the core and the pages ask for the same. */

/** Tovra, the agent on the user's phone. */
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
export const MEMORY_IMPORT_EXPORT = 'experimental.memoryImportExport';
export const SUMMARY_INSTRUCTIONS = 'experimental.summaryInstructions';
export const WEEKLY_LETTER = 'experimental.weeklyLetter';
/** The choice not to keep audio. */
export const AUDIO_DONT_KEEP = 'experimental.audioDontKeep';
export const ACTIVITY_STREAKS = 'experimental.activityStreaks';
export const THANKSGIVING_SPLASH = 'experimental.thanksgivingSplash';
/** People by their names, and who does a to-do; the other three build on it: guesses, voices and contacts. */
export const CONTEXT_LAYER = 'context_layer';
export const CONTEXT_LAYER_INFERENCE = 'context_layer_inference';
export const CONTEXT_LAYER_VOICE = 'context_layer_voice';
export const CONTEXT_LAYER_CONTACTS = 'context_layer_contacts';
export const DICTATION = 'experimental.dictation';
export const DESKTOP_RING_DICTATION = 'experimental.desktopRingDictation';
export const ANTIGRAVITY = 'experimental.antigravity';
/** Messages say where the user is. */
export const PLACES = 'experimental.places';
