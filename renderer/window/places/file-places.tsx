/** The files: their section, and one of them beside something else or alone. */
import type { FileTarget } from '../navigation/beside-target.ts';
import type { DetailEdge } from './detail-edge.ts';
import { ListSection } from './list-section.tsx';
import { NamedDetail } from './named-detail.tsx';
import type { Place } from './place.ts';

export function FilesPlace(_: { place: Place }) {
  return <ListSection section="files" />;
}

export function FileDetailPlace(props: { place: Place; target: FileTarget; edge: DetailEdge }) {
  return <NamedDetail {...props} />;
}
