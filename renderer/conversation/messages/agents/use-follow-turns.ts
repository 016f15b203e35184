import { useCallback, useMemo, useState } from 'react';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import { useShownAsk } from '../../follow-ups/pending-asks.ts';
import { useReply } from '../../replies/reply-context.ts';
import { type FollowTurn, shape } from './thread-folds.ts';

/** The rows that a chat draws, with its finished exchanges folded. Its newest question is made the one that waits. */
export function useFollowTurns(rows: readonly TranscriptTurn[], proposalsOn: boolean, chatId: string) {
  const { conversations, providerOf } = useReply() ?? {};
  const [openFolds, setOpenFolds] = useState<ReadonlySet<string>>(new Set());

  const turns = useMemo((): readonly FollowTurn[] => {
    if (!proposalsOn) return rows.filter((row) => row.workCard?.kind !== 'proposal' && !row.askOnly);
    return conversations && providerOf ? shape(rows, conversations, providerOf, openFolds) : rows;
  }, [rows, proposalsOn, conversations, providerOf, openFolds]);

  const toggle = useCallback((id: string) => {
    setOpenFolds((before) => {
      const next = new Set(before);
      if (!next.delete(id)) next.add(id);
      return next;
    });
  }, []);

  const ask = useMemo(
    () => (proposalsOn ? turns.findLast((row) => row.ask)?.ask : undefined),
    [turns, proposalsOn],
  );
  useShownAsk(chatId, ask);

  return { turns, toggle };
}
