/** The files: their section, and one of them beside something else or alone. */
import { FilePane } from '../../files/detail/file-pane.tsx';
import { FilesView } from '../../files/list/files-view.tsx';
import type { FileTarget } from '../navigation/beside-target.ts';
import type { DetailEdge } from './detail-edge.ts';
import type { Place } from './place.ts';

/**
 * The selection lives in the page's view and not in this component: a pick goes out through the
 * actions and comes back as selectedId.
 */
export function FilesPlace({ place: { navigation, actions } }: { place: Place }) {
  return (
    <FilesView
      selectedId={navigation.page.view.selectedId}
      onSelect={actions.pick}
      onOpenSession={actions.openSession}
      onAsk={actions.askNoriva}
      onSendTo={(items, pick) => actions.sendTo(items, pick, 'left')}
      onOpenStorage={() => actions.openSettings('files')}
      onOpenElsewhere={(selectedId, how) => actions.openPageElsewhere({ section: 'files', selectedId }, how)}
    />
  );
}

interface FileDetailPlaceProps {
  place: Place;
  target: FileTarget;
  edge: DetailEdge;
}

/**
 * One file by itself. Its side goes along with each step that opens, asks or sends, so that the
 * action knows from which half of the window it was taken.
 */
export function FileDetailPlace({ place: { actions }, target, edge }: FileDetailPlaceProps) {
  const { side, back, onClose } = edge;
  const selectedId = target.file;
  // Leaves for the files section with this file selected. It is handed on only when the side is
  // 'right', which includes a tab of a chat's panel; a file alone in the middle gets no such
  // button.
  const expand = () => actions.navigate({ section: 'files', selectedId });
  return (
    <FilePane
      fileId={selectedId}
      edge={{ back, onClose, onExpand: side === 'right' ? expand : undefined }}
      onOpenSession={(id) => actions.openSession(id, side)}
      onAsk={(item) => actions.askNoriva(item, side)}
      onSendTo={(items, pick) => actions.sendTo(items, pick, side)}
    />
  );
}
