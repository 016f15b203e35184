/** The to-dos: their section, and one of them beside something else or alone. */
import type { TodoTarget } from '../navigation/beside-target.ts';
import type { DetailEdge } from './detail-edge.ts';
import { ListSection } from './list-section.tsx';
import { NamedDetail } from './named-detail.tsx';
import { NeedsYouStrip } from './needs-you-strip.tsx';
import type { Place } from './place.ts';

export function TodosPlace({ place }: { place: Place }) {
  return <ListSection section="todos" head={<NeedsYouStrip place={place} />} />;
}

export function TodoDetailPlace(props: { place: Place; target: TodoTarget; edge: DetailEdge }) {
  return <NamedDetail {...props} />;
}
