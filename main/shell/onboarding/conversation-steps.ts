/*
 * Derives the steps "agent" and "handOff" from conversation rows, counting only those of this
 * device whose provider is listed here.
 */
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import type { LearnStep } from './learn-state.ts';

const OWN_AGENTS = ['claude', 'codex'];

type Row = Pick<AgentConversationRow, 'provider' | 'deviceId' | 'handedOver'>;

/** What the account's agent conversations show to have been done on this computer. */
export function conversationSteps(rows: readonly Row[], thisDeviceId: string | undefined): LearnStep[] {
  if (thisDeviceId === undefined) return [];
  const here = rows.filter(
    ({ provider, deviceId }) => deviceId === thisDeviceId && OWN_AGENTS.includes(provider),
  );
  // A row counts for one step only: handed over for "handOff", otherwise for "agent". One of each
  // gives both, in this order.
  return [
    ...(here.some(({ handedOver }) => handedOver !== true) ? (['agent'] as const) : []),
    ...(here.some(({ handedOver }) => handedOver === true) ? (['handOff'] as const) : []),
  ];
}
