/** An item that is no conversation: beside a page, as a tab of a chat's panel, or alone where there is no room. */
import { ChangesPane } from '../../changes/changes-pane.tsx';
import { SessionAutomationPane } from '../../work/automations/session/session-automation-pane.tsx';
import { ProposalInspector } from '../../work/proposals/proposal-inspector.tsx';
import { type DetailPlace, edgeOf } from './detail-edge.ts';
import { FileDetailPlace } from './file-places.tsx';
import { SessionDetailPlace } from './session-places.tsx';
import { TodoDetailPlace } from './todo-places.tsx';

/**
 * Chooses the pane by the key its target carries and leaves to edgeOf how that pane is closed or
 * left. The keys are tested in turn and whatever remains is taken for a file, so a new kind of
 * target needs its test above the last line.
 */
export function DetailView(props: DetailPlace) {
  const { place, target } = props;
  const edge = edgeOf(props);
  if ('run' in target) {
    return (
      <SessionAutomationPane
        run={target.run}
        onClose={edge.close}
        inTab={edge.inTab}
        onOpenPage={(selectedId) => place.actions.navigate({ section: 'automations', selectedId })}
        onOpenChat={(id, about, card) => place.actions.openAutomationChat(id, about, card, props.side)}
      />
    );
  }
  if ('proposal' in target) {
    return (
      <ProposalInspector
        target={target.proposal}
        onClose={edge.close}
        back={edge.back}
        inTab={edge.inTab}
        onOpenSession={(id, atMs) => place.actions.openSession(id, props.side, atMs)}
      />
    );
  }
  // This pane gets onClose, which edgeOf sets only on the right side outside a tab. The run and
  // proposal panes above get close, which is set in each case.
  if ('changes' in target) return <ChangesPane target={target.changes} onClose={edge.onClose} />;
  if ('todo' in target) return <TodoDetailPlace place={place} target={target} edge={edge} />;
  if ('session' in target) return <SessionDetailPlace place={place} target={target} edge={edge} />;
  // The key gives each file its own instance, so state held for one file is not carried over to
  // the next.
  return <FileDetailPlace key={target.file} place={place} target={target} edge={edge} />;
}
