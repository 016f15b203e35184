/** The sessions: their section, and one of them beside something else or alone. */
import { useMemo } from 'react';
import type { Beside, SessionOpeners } from '../../sessions/detail/session-openers.ts';
import { SessionPane } from '../../sessions/detail/session-pane.tsx';
import { SessionsView } from '../../sessions/list/sessions-view.tsx';
import type { Side } from '../actions/tab-actions.ts';
import type { SessionTarget } from '../navigation/beside-target.ts';
import type { DetailEdge } from './detail-edge.ts';
import type { Place } from './place.ts';

export function SessionsPlace({ place }: { place: Place }) {
  const { navigation, actions, state } = place;
  return (
    <SessionsView
      {...useOpeners(place, 'left')}
      selectedId={navigation.page.view.selectedId}
      livePanelRequest={state.livePanelRequest}
      onSelect={actions.pick}
      onJump={(selectedId) => actions.jumpTo({ section: 'sessions', selectedId })}
      onOpenSettings={actions.openSettings}
      onAskQuestion={actions.askAbout}
      beside={useBeside(place, 'left')}
    />
  );
}

interface SessionDetailPlaceProps {
  place: Place;
  target: SessionTarget;
  edge: DetailEdge;
}

export function SessionDetailPlace({ place, target, edge }: SessionDetailPlaceProps) {
  const { side, back, onClose } = edge;
  return (
    <SessionPane
      {...useOpeners(place, side)}
      sessionId={target.session}
      edge={{ back, onClose }}
      beside={useBeside(place, side)}
    />
  );
}

function useOpeners({ actions }: Place, side: Side): SessionOpeners {
  return useMemo(
    () => ({
      onAsk: (item) => actions.askNoriva(item, side),
      onSendTo: (items, pick) => actions.sendTo(items, pick, side),
      onHandTo: (provider, item) => actions.handToAgent(provider, item, side),
      onOpenElsewhere: actions.openPageElsewhere,
      onDeleted: actions.closeSessions,
    }),
    [actions, side],
  );
}

/** What is open beside a session of the main column. A session that stands there itself has nothing beside. */
function useBeside({ navigation, actions }: Place, side: Side): Beside {
  const { companion } = navigation.page;
  return useMemo(() => {
    const onOpen: Beside['onOpen'] = (item) => actions.openSessionPane(item, side);
    if (side === 'right' || !companion) return { onOpen };
    if ('todo' in companion) return { open: { kind: 'todo', todo: companion.todo }, onOpen };
    return 'run' in companion ? { open: { kind: 'automation', run: companion.run }, onOpen } : { onOpen };
  }, [companion, actions, side]);
}
