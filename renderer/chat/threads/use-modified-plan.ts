import { useState } from 'react';
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';

/** The plan of which the user's next message says what to change. It counts in its own chat, while it waits for an answer. */
export function useModifiedPlan(chatId: string | undefined, plans: readonly PlanRecord[] = []) {
  const [chosen, setChosen] = useState<string>();
  const planId = plans.find(
    ({ id, sessionId, status }) => id === chosen && sessionId === chatId && status === 'proposed',
  )?.id;
  return {
    planId,
    toggle: (id: string) => setChosen(id === planId ? undefined : id),
    end: () => setChosen(undefined),
  };
}
