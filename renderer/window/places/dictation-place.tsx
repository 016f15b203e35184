/*
 * Connects the dictation screen to the window: the selection comes from the page's view, and picks
 * go back through the actions.
 */
import { DictationView } from '../../dictation/dictation-view.tsx';
import type { Place } from './place.ts';

/** What was dictated on this computer. */
export function DictationPlace({ place: { navigation, actions } }: { place: Place }) {
  return (
    <DictationView
      selectedId={navigation.page.view.selectedId}
      onSelect={actions.pick}
      onOpenSettings={() => actions.openSettings('dictation')}
    />
  );
}
