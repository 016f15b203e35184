/** An item that is no conversation: beside a page, as a tab of a chat's panel, or alone where there is no room. */
import { ChangesPane } from '../../changes/changes-pane.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import { type Back, backTo } from '../../kit/detail-head/way-back.ts';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import { t } from '../../kit/translator.ts';
import { SessionAutomationPane } from '../../work/automations/session/session-automation-pane.tsx';
import { ProposalInspector } from '../../work/proposals/proposal-inspector.tsx';
import type { Side } from '../actions/tab-actions.ts';
import { besideKey, type DetailTarget } from '../navigation/beside-target.ts';
import styles from './detail-view.module.css';
import type { Place } from './place.ts';
import { BesideName, placeName } from './place-names.tsx';

interface DetailViewProps {
  place: Place;
  target: DetailTarget;
  side: Side;
  inTab?: boolean;
}

/** How a detail is left, wherever it stands. */
interface Edge {
  inTab: boolean;
  /** For when its work is done. */
  close: () => void;
  /** Its own button: a tab has the panel's, and alone in the middle it has the way back. */
  onClose?: () => void;
  back?: Back;
}

export function DetailView(props: DetailViewProps) {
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
  if ('changes' in target) return <ChangesPane target={target.changes} onClose={edge.onClose} />;
  return <NamedDetail place={place} target={target} edge={edge} />;
}

function edgeOf({
  place: { navigation, actions, lists },
  target,
  side,
  inTab = false,
}: DetailViewProps): Edge {
  if (inTab) return { inTab, close: () => actions.closeTab(besideKey(target)) };
  if (side === 'right') return { inTab, close: actions.closeCompanion, onClose: actions.closeCompanion };
  const origin = navigation.back.at(-1);
  const back = origin && backTo(placeName(origin.view, lists) ?? t('app.back'), actions.back);
  return { inTab, close: actions.back, back };
}

/** To-dos, sessions and files have no screens yet: their place says which one it is. */
function NamedDetail({ place, target, edge }: { place: Place; target: DetailTarget; edge: Edge }) {
  const { inTab, back, onClose } = edge;
  return (
    <section className={styles.body}>
      {!inTab && (
        <Toolbar
          actions={onClose && <IconButton icon="close" label={t('common.close')} small onClick={onClose} />}
        >
          {back && <ThreadBack back={back} />}
        </Toolbar>
      )}
      <SectionStart icon={'todo' in target ? 'todos' : 'session' in target ? 'sessions' : 'files'}>
        <BesideName target={target} view={place.navigation.page.view} lists={place.lists} />
      </SectionStart>
    </section>
  );
}
