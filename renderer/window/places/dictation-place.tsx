import { ListSection } from './list-section.tsx';
import type { Place } from './place.ts';

/** What was dictated on this computer. */
export function DictationPlace(_: { place: Place }) {
  return <ListSection section="dictation" />;
}
