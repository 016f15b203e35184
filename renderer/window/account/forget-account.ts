import { forgetTovraSends } from '../../agents/tovra/use-tovra-send.ts';
import { forgetTodoUploads } from '../../attachments/uploads.ts';
import { forgetWriting } from '../../chat/cards/approval/written-cards.ts';
import { forgetRefused } from '../../chat/state/refused-messages.ts';
import { forgetDrafts } from '../../composer/draft/draft-store.ts';
import { forgetUnsentDrafts } from '../../composer/draft/unsent-drafts.ts';
import { clearLeftConversation } from '../../conversation/main-chat/left-conversation.ts';
import { forgetMainChatNotice } from '../../conversation/main-chat/main-chat-notice.ts';
import { forgetChoices } from '../../conversation/requests/questions/question-choice-store.ts';
import { forgetFileNotice } from '../../files/actions/last-notice.ts';
import { forgetScrolls } from '../../kit/lists/use-virtual-rows.ts';
import { forgetOwnDrafts } from '../../notes/own/own-drafts.ts';
import { forgetLiveTab } from '../../sessions/live/live-tab.ts';
import { forgetMemoryEditing } from '../../settings/memory/memory-editing.ts';
import { forgetUnsavedInstructions } from '../../settings/noriva-ai/instructions/unsaved-instructions.ts';
import { forgetPersonNotes } from '../../settings/people/person/unsaved-notes.ts';
import { forgetRefusedAutomations } from '../../work/automations/adding/use-adding.ts';
import { forgetPrompts } from '../../work/automations/inspector/unsaved-prompts.ts';

/** What the page keeps outside its components, and must not keep for the next account. */
export function forgetAccount() {
  forgetLiveTab();
  forgetUnsentDrafts();
  forgetDrafts();
  forgetScrolls();
  clearLeftConversation();
  forgetMainChatNotice();
  forgetChoices();
  forgetOwnDrafts();
  forgetWriting();
  forgetRefused();
  forgetUnsavedInstructions();
  forgetPersonNotes();
  forgetPrompts();
  forgetMemoryEditing();
  forgetRefusedAutomations();
  forgetTodoUploads();
  forgetFileNotice();
  forgetTovraSends();
}
