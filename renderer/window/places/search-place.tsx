/*
 * Connects the search palette to the window's actions and tells it whether dictation is switched
 * on. Opening a result, opening its menu and closing all go through the actions; nothing is kept
 * here.
 */
import { DICTATION } from '../../../main/account/feature-flags.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { useShownTodos } from '../../kit/todos/use-shown-todos.ts';
import { SearchPalette } from '../../search/search-palette.tsx';
import type { SearchResult } from '../../search/search-results.ts';
import type { Place } from './place.ts';

/** The search over everything, above whatever the window shows. */
export function SearchPlace({ place: { actions } }: { place: Place }) {
  const { flags } = useExperiments();

  async function openMenu(result: SearchResult) {
    // The search ends only if the menu reports that something came of it; otherwise the palette
    // stays open with its results.
    if (await actions.showOpenMenu(actions.pageOfResult(result))) actions.endSearch();
  }

  return (
    <SearchPalette
      shownTodos={useShownTodos()}
      dictationOn={flags[DICTATION] === true}
      onOpen={actions.openResult}
      onOpenMenu={openMenu}
      onClose={actions.endSearch}
    />
  );
}
