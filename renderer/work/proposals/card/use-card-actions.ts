import { useState } from 'react';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import { useApi } from '../../../kit/api.tsx';
import { useTellLate } from '../../../kit/data/late-failures.ts';
import type { MarkedProvider } from '../../../kit/marks/agent-mark.tsx';
import { useStableActions } from '../../../kit/page/use-stable-actions.ts';
import { t } from '../../../kit/translator.ts';
import { hideLocally, localEdits, unhideLocally } from '../editing/local-proposals.ts';
import type { OpenedProposal, ProposalMeeting } from '../opened-proposal.ts';
import { type CardRowEntry, hasBegun } from '../rules/card-rows.ts';
import { startProblem, startRows } from '../start-proposals.ts';

/** What a card asks of the chat that it stands in. */
export interface CardHost {
  onOpenProposal?: (opened: OpenedProposal) => void;
  onOpenChat?: (
    chat: { sessionId: string; provider: MarkedProvider },
    about: { kind: 'todo'; id: string; title: string },
  ) => void;
}

export interface MeetingEntry extends CardRowEntry {
  meeting: ProposalMeeting;
}

export type CardActions = Record<'send' | 'setAside' | 'open', (entry: MeetingEntry) => void>;

/** The errors are by proposal. They are the card's, since a row that is set aside goes before its failure comes. */
export function useCardActions(
  cardEventId: string,
  conversations: readonly AgentConversationRow[],
  { onOpenProposal, onOpenChat }: CardHost,
) {
  const api = useApi();
  const [errors, setErrors] = useState<ReadonlyMap<string, string | undefined>>(new Map());
  const tellLate = useTellLate();
  const say = (id: string, error?: string) => {
    setErrors((known) => new Map(known).set(id, error));
    if (error) tellLate(error);
  };

  const actions = useStableActions<CardActions>({
    async send({ base: { id, rev }, holder }) {
      say(id);
      const edits = holder ? undefined : localEdits(id);
      say(id, startProblem(await startRows(api, [{ proposalId: id, rev, cardEventId, edits }])));
    },

    setAside({ base: { id } }) {
      hideLocally(id);
      api.library.dismissProposals(cardEventId, [id]).catch(() => {
        unhideLocally(id);
        say(id, t('proposals.draft.not-now-failed'));
      });
    },

    open(entry) {
      const { row, meeting, todo, proposal } = entry;
      const sessionId = todo?.executionSessionId;
      // The conversation of a draft's to-do is that of an earlier run.
      if (!sessionId || !hasBegun(entry)) return onOpenProposal?.({ cardEventId, row, meeting });
      const provider = conversations.find((each) => each.sessionId === sessionId)?.provider ?? todo.chatAgent;
      onOpenChat?.(
        { sessionId, provider: provider ?? 'noriva' },
        { kind: 'todo', id: todo.id, title: proposal.title },
      );
    },
  });

  return { actions, errors };
}
