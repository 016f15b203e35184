/** Why an agent's computer didn't do what was asked, by the back end's code. "Your computer" takes its name later. */
import { isUnanswered, refusalCode } from '../../account/back-end/quarro-api-error.ts';
import { entryOf } from '../../base/values/stored-values.ts';

const ANY_REFUSED = {
  conversation_not_found: "Couldn't find this conversation.",
  conversation_deleting: 'This conversation is being deleted.',
  device_offline: 'Your computer is offline. Try again when it is back.',
};

const UNDO_REFUSED = {
  ...ANY_REFUSED,
  task_not_found: "Couldn't find that message.",
  undo_unsupported: "This agent can't put files back.",
  already_undone: 'These changes were already undone.',
  nothing_to_undo: "This message didn't change any files.",
  conversation_busy: 'The agent is working in this conversation. Wait until it is done.',
  undo_busy: 'The agent is in use right now. Try again in a moment.',
  undo_unavailable: 'The agent has no checkpoint for these files.',
  device_unsupported: 'Update Noriva on your computer to undo changes.',
  device_failed: "Your computer couldn't put the files back. Check them before trying again.",
  device_timeout: "Your computer didn't answer in time. Check the files before trying again.",
};

const REVIEW_REFUSED = {
  ...ANY_REFUSED,
  review_unsupported: "This agent can't review that.",
  device_unsupported: 'Update Noriva on your computer to review changes.',
  device_failed: "Your computer couldn't do that.",
  device_timeout: "Your computer didn't answer in time.",
};

const TOOLS_REFUSED = {
  ...ANY_REFUSED,
  tool_not_found: "That one isn't there any more.",
  tools_unavailable: "This agent's tools can't be shown right now.",
  tool_not_toggleable: "Noriva can't switch that one. Change it in the agent.",
  device_unsupported: 'Update Noriva on your computer to use tools.',
  device_failed: "Your computer couldn't do that. Try again.",
  device_timeout: "Your computer didn't answer in time. Try again.",
};

export function undoFailure(error: unknown): string {
  if (isUnanswered(error)) return "Couldn't reach Noriva. Check the files before trying again.";
  return textFor(error, UNDO_REFUSED) ?? "Couldn't undo the changes. Try again.";
}

export function reviewFailure(error: unknown, fallback: string): string {
  return isUnanswered(error) ? "Couldn't reach Noriva." : (textFor(error, REVIEW_REFUSED) ?? fallback);
}

export function toolsFailure(error: unknown, fallback: string): string {
  return isUnanswered(error)
    ? "Couldn't reach Noriva. Try again."
    : (textFor(error, TOOLS_REFUSED) ?? fallback);
}

export function textFor(error: unknown, texts: Readonly<Record<string, string>>): string | undefined {
  return entryOf(texts, refusalCode(error) ?? '');
}
