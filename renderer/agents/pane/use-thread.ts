import { useMemo, useState } from 'react';
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import { isLive } from '../../../main/conversation/events/agent-turn.ts';
import { useThreadHistory } from '../../conversation/chains/use-thread-history.ts';
import { useAgentReplies } from '../../conversation/follow-ups/use-agent-replies.ts';
import { useRoom } from '../../conversation/rooms/use-room.ts';
import { useAgentThreadMention } from '../../conversation/thread-sends/use-agent-thread-mention.ts';
import { useAgentsStatus, useTasklessRequest } from '../../kit/status/agents.ts';
import { useAgentSignIn } from '../set-up/use-agent-sign-in.ts';
import { useConversationTools } from '../tools/use-conversation-tools.ts';
import type { AgentConversationViewProps } from './pane-inputs.ts';
import { threadPlace } from './rules/thread-place.ts';
import { threadTurns } from './rules/thread-turns.ts';
import { useNotice } from './use-notice.ts';

/** What the head, the feed and the composer of an open thread all go by. */
export type OpenThread = ReturnType<typeof useThread>;

export function useThread(conversation: AgentConversation, inputs: AgentConversationViewProps) {
  const { sessionId, devices } = inputs;
  const { messages } = conversation;
  const agents = useAgentsStatus();
  const taskless = useTasklessRequest(sessionId);
  const place = useMemo(() => threadPlace(conversation, devices, agents), [conversation, devices, agents]);
  const turns = useMemo(() => threadTurns(messages, taskless), [messages, taskless]);
  const { newest, planRequest } = turns;
  const ended = newest && !isLive(newest.status) ? `${newest.taskId}:${newest.status}` : undefined;
  const mention = useAgentThreadMention(sessionId, conversation);
  const modify = useSwitch(planRequest?.id);

  return {
    sessionId,
    conversation,
    inputs,
    agents,
    place,
    turns,
    room: useRoom(messages, sessionId),
    history: useThreadHistory(inputs.starting ? undefined : sessionId, inputs.thread),
    tools: useConversationTools(sessionId, !place.waits, ended),
    replies: useAgentReplies(sessionId, conversation.chatSessionId, messages),
    mention: place.waits || place.removedHere ? undefined : mention,
    notice: useNotice(),
    signIn: useAgentSignIn(),
    /** The next message says what to change in the plan that waits. */
    modify,
    /** The next message asks for a plan. */
    plansFirst: useSwitch(sessionId),
    modelMenu: useOpener(),
    toolsPanel: useOpener(),
  };
}

/** A mode that is on for one thing, and so off again for the next. */
function useSwitch(subject: string | undefined) {
  const [onFor, setOnFor] = useState<string>();
  const active = subject !== undefined && onFor === subject;
  return useMemo(
    () => ({
      active,
      onToggle: () => setOnFor(active ? undefined : subject),
      off: () => setOnFor(undefined),
    }),
    [active, subject],
  );
}

/** Opens a menu of the head when a command asks for it. */
function useOpener() {
  const [openOn, setOpenOn] = useState(0);
  return { openOn, open: () => setOpenOn((count) => count + 1) };
}
