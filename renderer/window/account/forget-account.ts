import { forgetTovraSends } from '../../agents/tovra/use-tovra-send.ts';
import { unfinishedUploads } from '../../attachments/uploads.ts';
import { writtenCards } from '../../chat/cards/approval/written-cards.ts';
import { refusedMessages } from '../../chat/state/refused-messages.ts';
import { messageDrafts } from '../../composer/draft/message-drafts.ts';
import { pastedPictures } from '../../composer/draft/pasted-pictures.ts';
import { clearLeftConversation } from '../../conversation/main-chat/left-conversation.ts';
import { forgetMainChatNotice } from '../../conversation/main-chat/main-chat-notice.ts';
import { forgetChoices } from '../../conversation/requests/questions/question-choice-store.ts';
import { forgetFileNotice } from '../../files/actions/last-notice.ts';
import { forgetScrolls } from '../../kit/lists/use-virtual-rows.ts';
import { unsavedOwnNotes } from '../../notes/own/unsaved-own-notes.ts';
import { forgetLiveTab } from '../../sessions/live/live-tab.ts';
import { forgetMemoryEditing } from '../../settings/memory/memory-editing.ts';
import { unsavedInstructions } from '../../settings/noriva-ai/instructions/unsaved-instructions.ts';
import { unsavedPersonNotes } from '../../settings/people/person/unsaved-notes.ts';
import { unsavedWords } from '../../settings/sessions/unsaved-words.ts';
import { unmadeAutomations } from '../../work/automations/adding/use-adding.ts';
import { unsavedPrompts } from '../../work/automations/inspector/unsaved-prompts.ts';
import { planChoices } from '../../work/plans/use-plan-draft.ts';

/** What is kept of an account's page beyond the page itself. */
export const DRAFTS = [
  messageDrafts,
  pastedPictures,
  refusedMessages,
  writtenCards,
  unsavedOwnNotes,
  unsavedInstructions,
  unsavedPersonNotes,
  unsavedWords,
  unsavedPrompts,
  unmadeAutomations,
  planChoices,
  unfinishedUploads,
];

/** What the page keeps outside its components, and must not keep for the next account. */
export function forgetAccount() {
  for (const { forget } of DRAFTS) forget();
  forgetLiveTab();
  forgetScrolls();
  clearLeftConversation();
  forgetMainChatNotice();
  forgetChoices();
  forgetMemoryEditing();
  forgetFileNotice();
  forgetTovraSends();
}
