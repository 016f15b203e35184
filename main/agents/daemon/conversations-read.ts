/** Keeps the supervisor's list of agent conversations, and that of Tovra's running ones, up with the library. */
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import { isDesktopConversation } from '../../conversation/threads/tovra.ts';
import type { DesktopCore } from './desktop-core.ts';

export type WorkingChat = Pick<AgentConversationRow, 'sessionId' | 'title'>;

export interface ConversationsReadDeps {
  signedIn: () => boolean;
  generation: () => number;
  list: () => Promise<readonly AgentConversationRow[]>;
  core: Pick<DesktopCore, 'setConversations'>;
  /** With the sign-in that they were read under. */
  onRead: (rows: readonly AgentConversationRow[], begun: number) => void;
  onTovraChange: () => void;
}

export function createConversationsRead(deps: ConversationsReadDeps) {
  const { signedIn, generation, list, core, onRead, onTovraChange } = deps;
  let tovraWorking: WorkingChat[] = [];
  let reading = false;
  /** Something changed during the read. Were it dropped, a turn that ended just then would run on in every menu. */
  let isBehind = false;

  function refreshConversations(): void {
    if (!signedIn()) take([]);
    else if (reading) isBehind = true;
    else void read();
  }

  async function read(): Promise<void> {
    const begun = generation();
    reading = true;
    isBehind = false;
    const rows = await list().catch(() => undefined);
    reading = false;
    if (rows && signedIn() && generation() === begun) {
      take(rows);
      onRead(rows, begun);
    }
    if (isBehind) refreshConversations();
  }

  function take(rows: readonly AgentConversationRow[]): void {
    core.setConversations(rows.filter(isDesktopConversation));
    const working = rows
      .filter((row) => row.running && !isDesktopConversation(row))
      .map(({ sessionId, title }) => ({ sessionId, title }));
    if (JSON.stringify(working) === JSON.stringify(tovraWorking)) return;
    tovraWorking = working;
    onTovraChange();
  }

  return { refreshConversations, tovraWorking: () => tovraWorking };
}
