import type { TodoProposalCard } from '../../../../main/conversation/proposals/proposals.ts';
import type { WorkCard } from '../../../../main/library/transcript/work-card.ts';
import { PlusChips } from '../../../conversation/messages/sent/plus-chips.tsx';
import { AgentTurnView } from '../../../conversation/turn/agent-turn-view.tsx';
import { t } from '../../../kit/translator.ts';
import { introText } from '../rules/proposal-words.ts';

interface NothingOfferedProps {
  card: WorkCard;
  offer: TodoProposalCard;
  anchor: string;
  headless: boolean;
}

/** Meetings without a follow-up to take on get one sentence of the product AI. */
export function NothingOffered({ card, offer, anchor, headless }: NothingOfferedProps) {
  const meetings = offer.groups.map(({ session_id: id, title }) => ({ kind: 'session' as const, id, title }));
  return (
    <div id={anchor} tabIndex={-1}>
      <AgentTurnView
        turn={{
          taskId: card.eventId,
          provider: 'noriva',
          status: 'completed',
          steps: [],
          text: introText(offer),
          finishedAt: card.at,
        }}
        tag={t('proposals.byline')}
        headless={headless}
        after={meetings.length === 1 ? <PlusChips sources={meetings} /> : undefined}
      />
    </div>
  );
}
