/*
 * Draws one line about a chat's run: the provider's mark, the label and at most one dot.
 */
import { Dot, WorkingDot } from '../../../kit/feedback/dot.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { type TodoChat, todoChatLabel } from '../../../work/todo-chat/todo-chat.ts';
import styles from './todo-row.module.css';

/** Who works on the to-do, and how that stands. */
export function RunState({ chat }: { chat: TodoChat }) {
  return (
    <span className={styles.run}>
      <AgentMark provider={chat.provider} size="xs" />
      <span>{todoChatLabel(chat)}</span>
      <RunDot chat={chat} />
    </span>
  );
}

/**
 * The first state that holds wins: a chat that needs the user while it is working gets the danger
 * dot alone.
 */
function RunDot({ chat: { needsYou, unseen, working } }: { chat: TodoChat }) {
  if (needsYou) return <Dot tone="danger" />;
  if (unseen) return <Dot tone="success" />;
  return working && <WorkingDot />;
}
