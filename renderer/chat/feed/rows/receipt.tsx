import type { ReactNode } from 'react';
import type { Handoff } from '../../../../main/library/transcript/handoff.ts';
import { ReadBy } from '../../../conversation/rooms/read-by.tsx';
import { agentProductName } from '../../../kit/threads/agent-names.ts';
import { HandoffBriefRow } from '../../../work/threads/brief-rows.tsx';
import { useThreadChips } from './row-setting.ts';

/** Who has read a row. The agents that it handed work to show the briefs that they got. */
export function Receipt({ id, handoffs = [] }: { id: string; handoffs?: readonly Handoff[] }) {
  const { room } = useThreadChips();
  const got = new Map<string, ReactNode>();
  for (const { conversationId, brief, provider } of handoffs)
    if (brief) got.set(conversationId, <HandoffBriefRow brief={brief} agent={agentProductName(provider)} />);
  return room && <ReadBy id={id} room={room} got={got} />;
}
