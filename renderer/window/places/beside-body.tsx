/** What is open beside the page: in a column of the window, or as the front tab of a chat's panel. */
import { type ReactNode, useCallback, useMemo } from 'react';
import { ChangesPaneContext } from '../../conversation/changes/changes-pane-context.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { OpenReferenceContext } from '../../kit/references/open-reference.ts';
import type { Side } from '../actions/tab-actions.ts';
import { aboutKey, type BesideTarget, besideKey, changesOf, threadOf } from '../navigation/beside-target.ts';
import { AgentPane } from './agent-places.tsx';
import { TopicPane } from './chat-places.tsx';
import { DetailView } from './detail-view.tsx';
import type { Place } from './place.ts';

interface BesideBodyProps {
  place: Place;
  target: BesideTarget;
  inTab?: boolean;
}

export function BesideBody({ place, target, inTab = false }: BesideBodyProps) {
  return (
    <Openers place={place} side="right">
      {'id' in target ? (
        <AgentPane key={target.id} place={place} target={target} inTab={inTab} />
      ) : 'topic' in target ? (
        // A pane goes by what it is about, not by its chat: it stays as it is while its first message makes one.
        <TopicPane key={aboutKey(target)} place={place} target={target} inTab={inTab} />
      ) : (
        <DetailView key={besideKey(target)} place={place} target={target} side="right" inTab={inTab} />
      )}
    </Openers>
  );
}

/** Where the references and the changes in a conversation lead, from this side of the window. */
export function Openers({ place, side, children }: { place: Place; side: Side; children: ReactNode }) {
  const { actions } = place;
  const { companion } = place.navigation.page;
  const shown = changesOf(companion) ?? threadOf(companion)?.changes;
  const changes = useMemo(() => ({ open: actions.openChanges, shown }), [actions, shown]);
  const openReference = useCallback(
    (item: Pick<AskItem, 'kind' | 'id'>) => actions.openReference(item, side),
    [actions, side],
  );
  return (
    <ChangesPaneContext value={changes}>
      <OpenReferenceContext value={openReference}>{children}</OpenReferenceContext>
    </ChangesPaneContext>
  );
}
