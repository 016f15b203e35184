import { type ReactNode, useMemo } from 'react';
import { useThreads } from '../../kit/threads/use-threads.ts';
import { WorkTray } from '../tray/work-tray.tsx';
import { descendantsOf } from './descendants.ts';

interface AgentThreadTrayProps {
  sessionId: string;
  onOpen: (sessionId: string) => void;
  /** The threads that the conversation itself shows as typing. */
  typing?: readonly string[];
  notices?: readonly ReactNode[];
}

const NONE: readonly never[] = [];

/** The work of the threads that descend from a conversation, above its composer. */
export function AgentThreadTray({ sessionId, onOpen, typing = NONE, notices }: AgentThreadTrayProps) {
  const { chats, conversations = NONE } = useThreads();
  const members = useMemo(
    () => descendantsOf(conversations, sessionId, chats),
    [conversations, sessionId, chats],
  );
  const rows = useMemo(
    () => conversations.filter((row) => !(row.running && !row.needsYou && typing.includes(row.sessionId))),
    [conversations, typing],
  );
  return <WorkTray rows={rows} members={members} onOpen={onOpen} notices={notices} />;
}
