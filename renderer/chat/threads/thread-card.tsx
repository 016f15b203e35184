import type { ReactNode } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { WorkCard } from '../cards/work/work-card.tsx';
import type { CardSetting } from './card-setting.ts';
import { HandoffAsk } from './handoff-ask.tsx';

interface ThreadCardProps {
  thread: Pick<AgentConversationRow, 'sessionId' | 'provider' | 'title'>;
  anchor: string;
  source?: string;
  note?: ReactNode;
  actions?: ReactNode;
  setting: CardSetting;
}

/** The card that follows a thread's work. One that this computer doesn't know is drawn from what the chat says of it. */
export function ThreadCard({ thread, setting, ...card }: ThreadCardProps) {
  const known = setting.threadOf.get(thread.sessionId);
  const open = () => setting.actions.openBeside(thread.sessionId, card.anchor);
  return (
    <WorkCard
      {...card}
      conversation={{ ...known, ...thread }}
      status={known !== undefined}
      linked={setting.linked === card.anchor}
      below={known?.request && <HandoffAsk conversation={known} request={known.request} onOpen={open} />}
      onOpen={open}
      onClose={setting.actions.closeBeside}
    />
  );
}
