/** What follows a change of the library, in this order. */
import { type Step, withoutWaiting } from '../base/without-waiting.ts';
import type { LibraryChange } from './library-change.ts';

export interface ChangeReactionDeps {
  tellPages: (change: LibraryChange) => void;
  refreshConversations: Step;
  checkNotesReady: Step;
  /** Counts again which to-dos need the user. */
  refreshTodos: Step;
}

const run = withoutWaiting('[library] a service could not follow a change:');

export function createChangeReaction(deps: ChangeReactionDeps): (change: LibraryChange) => void {
  return (change) => {
    const { kind, inThread } = change;
    run(() => deps.tellPages(change));
    if (kind === 'sessions' || (kind === 'events' && !inThread)) run(deps.refreshConversations);
    if (kind === 'sessions') run(deps.checkNotesReady);
    if (kind === 'todos') run(deps.refreshTodos);
  };
}
