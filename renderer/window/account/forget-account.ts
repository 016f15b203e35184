import { clearLeftConversation } from '../../conversation/main-chat/left-conversation.ts';
import { forgetScrolls } from '../../kit/lists/use-virtual-rows.ts';

/** What the page keeps outside its components, and must not keep for the next account. */
export function forgetAccount() {
  forgetScrolls();
  clearLeftConversation();
  forgetChoices();
}

const QUESTION_CHOICES = 'noriva.question-choices:';

/** What was picked, but not sent, in the questions of agents. */
function forgetChoices() {
  try {
    for (const key of Object.keys(sessionStorage))
      if (key.startsWith(QUESTION_CHOICES)) sessionStorage.removeItem(key);
  } catch {
    // Without a storage there is nothing in it.
  }
}
