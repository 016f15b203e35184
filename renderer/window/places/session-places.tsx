/** The sessions: their section, and one of them beside something else or alone. */
import type { SessionTarget } from '../navigation/beside-target.ts';
import type { DetailEdge } from './detail-edge.ts';
import { ListSection } from './list-section.tsx';
import { NamedDetail } from './named-detail.tsx';
import type { Place } from './place.ts';

export function SessionsPlace(_: { place: Place }) {
  return <ListSection section="sessions" />;
}

export function SessionDetailPlace(props: { place: Place; target: SessionTarget; edge: DetailEdge }) {
  return <NamedDetail {...props} />;
}
