/** The choices that several screens share. Those of one screen stand with it, by the same hook. */
import { isBoolean, isText } from '../../../main/base/values/whole-record.ts';
import { isConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { MarkedProvider } from '../marks/agent-mark.tsx';
import { DEFAULT_DONE_WINDOW, DONE_WINDOWS, type DoneWindow } from '../todos/done-window.ts';
import { usePersisted } from './use-persisted.ts';

/** The list of sessions leaves out those in which nobody speaks. */
export function useHideNoSpeech() {
  return usePersisted('noriva.sessions.hideNoSpeech', false, isBoolean);
}

export function useDoneShown() {
  return usePersisted('noriva.todos.doneShown', false, isBoolean);
}

export function useGroupByAdded() {
  return usePersisted('noriva.todos.groupByAdded', true, isBoolean);
}

const NONE: readonly string[] = [];

/** The to-dos whose steps are unfolded. */
export function useExpandedGroups() {
  return usePersisted('noriva.todos.expanded', NONE, isTexts);
}

export function useDoneWindow() {
  return usePersisted('noriva.todos.doneWindow', DEFAULT_DONE_WINDOW, isDoneWindow);
}

/** Who gets what is asked, until somebody else is picked. */
export function useHandOffChoice() {
  return usePersisted<MarkedProvider>('noriva.todos.handOffChoice', 'noriva', isHandOffChoice);
}

/** The user has turned a tool on once, and knows by now what that means. */
export function useToolsTrustSeen() {
  return usePersisted('noriva.agents.toolsTrustSeen', false, isBoolean);
}

function isTexts(value: unknown): value is readonly string[] {
  return Array.isArray(value) && value.every(isText);
}

function isDoneWindow(value: unknown): value is DoneWindow {
  return DONE_WINDOWS.some((window) => window.value === value);
}

export function isHandOffChoice(value: unknown): value is MarkedProvider {
  return value === 'noriva' || isConversationProvider(value);
}
