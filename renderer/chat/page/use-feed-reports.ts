import { useMemo, useState } from 'react';
import type { ActiveTurn } from '../../../main/library/records/noriva-turn.ts';
import type { Exchange } from '../../composer/suggestion/finished-agent-turn.ts';
import { NO_HANDOFFS } from '../feed/rules/handoff-places.ts';

interface Report<Turn> {
  chatId: string;
  turn?: Turn;
}

/** What only the feed knows, since it reads the chat. A report about another chat doesn't count. */
export function useFeedReports(chatId: string | undefined) {
  const [newest, onNewest] = useState<Report<Exchange>>();
  const [open, onOpenTurn] = useState<Report<ActiveTurn>>();
  const [handoffs, onHandoffs] = useState(NO_HANDOFFS);
  const [working, onRowsWorking] = useState('');
  return {
    newestTurn: newest?.chatId === chatId ? newest?.turn : undefined,
    openTurn: open?.chatId === chatId ? open?.turn : undefined,
    handoffs,
    /** The ids of the threads that the feed shows at work, joined by blanks. */
    working,
    reporters: useMemo(() => ({ onNewest, onOpenTurn, onHandoffs, onRowsWorking }), []),
  };
}
