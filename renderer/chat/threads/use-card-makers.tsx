import { useMemo } from 'react';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { PlanCard } from '../../work/plans/plan-card.tsx';
import type { CardMakers } from '../feed/feed-inputs.ts';
import type { ChatPage } from '../page/use-chat-page.ts';
import type { CardSetting } from './card-setting.ts';
import { HandoffCard } from './handoff-card.tsx';
import { RunCard } from './run-card.tsx';

const NONE: readonly never[] = [];

/** The feed decides where a hand-off, a run or a plan stands; these say how it looks and what it opens. */
export function useCardMakers({
  props,
  shown: { chats },
  agents,
  proposalsOn,
  modified,
}: ChatPage): CardMakers {
  const { panel, onHandOff, onOpenRun, onOpenTodo, onOpenTodoChat, onOpenProposal } = props;
  const actions = useStableActions({
    onHandOff,
    onOpenRun,
    onOpenTodo,
    onOpenTodoChat,
    onOpenProposal,
    openBeside: (id: string, anchor: string) => props.onToggleCompanion?.({ id, anchor }),
    closeBeside: props.pane ? undefined : () => panel?.active && panel.onClose(panel.active),
    toggleModify: modified.toggle,
  });
  const threads = props.core?.conversations ?? NONE;
  const linked = props.companion?.anchor;
  const openProposalId = props.proposalPane?.proposal.row.proposal_id;
  const modifiedPlanId = modified.planId;

  return useMemo(() => {
    const threadOf = new Map(threads.map((thread) => [thread.sessionId, thread]));
    return makersIn({
      threads,
      threadOf,
      chats,
      agents,
      proposalsOn,
      linked,
      openProposalId,
      modifiedPlanId,
      actions,
    });
  }, [threads, chats, agents, proposalsOn, linked, openProposalId, modifiedPlanId, actions]);
}

function makersIn(setting: CardSetting): CardMakers {
  const { threads, agents, linked, modifiedPlanId, actions } = setting;
  return {
    handoffCard: (handoff, place, slots) => <HandoffCard {...{ handoff, place, slots, setting }} />,
    runCard: (card, sentTo, header) => <RunCard {...{ card, sentTo, header, setting }} />,
    planCard: (card, sentTo) => (
      <PlanCard
        {...{ card, sentTo, agents, linked }}
        plan={agents.plans?.find(({ id }) => id === card.planId)}
        conversations={threads}
        modify={{ active: modifiedPlanId === card.planId, toggle: () => actions.toggleModify(card.planId) }}
        onOpen={actions.openBeside}
      />
    ),
  };
}
