/** What an empty chat offers to ask: a few of the things that the product AI can do, drawn anew each time. */
import { t } from '../../kit/translator.ts';

export const COUNT = 3;

export const SUGGESTIONS = {
  memory: suggestionsOf('memory', ['summarize-todos', 'recap-last-meeting', 'open-commitments']),
  documents: suggestionsOf('documents', ['meeting-report', 'weekly-summary-doc', 'slides-from-today']),
  connectors: suggestionsOf('connectors', [
    'follow-up-emails',
    'prep-upcoming-meetings',
    'action-items-to-calendar',
    'share-summary-to-slack',
    'save-notes-to-notion',
  ]),
  'scheduled-tasks': suggestionsOf('scheduled-tasks', [
    'daily-recap',
    'weekly-review',
    'monday-todos',
    'tomorrow-reminder',
  ]),
};

function suggestionsOf<Group extends string, Id extends string>(group: Group, ids: Id[]) {
  return ids.map((id) => ({ id, key: `noriva-ai.suggestions.${group}.${id}` as const }));
}

export const SESSION_SUGGESTIONS = ['key-decisions', 'my-commitments', 'follow-up-email'] as const;
export const LIVE_SESSION_SUGGESTIONS = ['get-unstuck', 'asked-of-me', 'last-10-minutes'] as const;

export type Capability = keyof typeof SUGGESTIONS;

export interface Suggestion {
  id: string;
  text: string;
  capability?: Capability;
}

/** A few suggestions, one of them always about a connected app. */
export function sampleSuggestions(scheduledTasks: boolean, random = Math.random): Suggestion[] {
  const others: Capability[] = scheduledTasks
    ? ['memory', 'documents', 'scheduled-tasks']
    : ['memory', 'documents'];
  const chosen: Capability[] = ['connectors', ...shuffled(others, random).slice(0, COUNT - 1)];
  return shuffled(chosen, random).flatMap((capability) => {
    const offered = SUGGESTIONS[capability];
    const drawn = offered[Math.floor(random() * offered.length)];
    return drawn ? { capability, id: drawn.id, text: t(drawn.key) } : [];
  });
}

export function shuffled<Item>(items: readonly Item[], random: () => number): Item[] {
  const list = [...items];
  for (let place = list.length - 1; place > 0; place--) {
    const other = Math.floor(random() * (place + 1));
    list.splice(place, 1, ...list.splice(other, 1, ...list.slice(place, place + 1)));
  }
  return list;
}

export function sessionSuggestions(live: boolean): Suggestion[] {
  return live
    ? LIVE_SESSION_SUGGESTIONS.map((id) => ({ id, text: t(`noriva-ai.suggestions.live-session.${id}`) }))
    : SESSION_SUGGESTIONS.map((id) => ({ id, text: t(`noriva-ai.suggestions.session.${id}`) }));
}
