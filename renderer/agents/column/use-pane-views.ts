/**
 * Changes and Files, the two views beside an agent's conversation. In the window's middle they have a column of their
 * own; in a pane beside a chat they take the conversation's place.
 */
import { useEffect, useMemo, useState } from 'react';
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import { type ColumnPane, useChangesPane } from '../../conversation/changes/changes-pane-context.ts';
import type { ChangesTarget } from '../../conversation/changes/changes-target.ts';
import type { ConversationFile } from '../../conversation/outputs/conversation-files.ts';
import { type RightColumn, useRightColumn } from '../../conversation/page/use-right-column.ts';
import { useSame } from '../../kit/data/use-same.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { t } from '../../kit/translator.ts';
import type { AgentConversationViewProps, Companion, PaneView } from '../pane/pane-inputs.ts';
import { conversationYield } from './conversation-yield.ts';

export type OwnViewName = Exclude<PaneView, 'conversation'>;

export interface PaneViews {
  /** What stands in the conversation's place. Always the conversation, but in a pane beside a chat. */
  shown: PaneView;
  /** Opens changes or a file from anywhere in the pane. The frame provides it as `ChangesPaneContext`. */
  changesPane?: ColumnPane;
  /** Shows what the last turn that changed something did. Absent while there is nothing to show, or nowhere. */
  openChanges?: () => void;

  /** The rest is for the frame. */
  own: readonly { value: OwnViewName; label: string; count: number }[];
  target: ChangesTarget;
  files: readonly ConversationFile[];
  column: RightColumn<OwnViewName>;
  show: (view: PaneView) => void;
}

const NO_MESSAGES: AgentConversation['messages'] = [];

/** `messages` are those of a conversation with an agent on a computer: no other has views of its own. */
export function usePaneViews(
  { sessionId, companion, panel }: Pick<AgentConversationViewProps, 'sessionId' | 'companion' | 'panel'>,
  messages?: AgentConversation['messages'],
): PaneViews {
  const { changes, changedBy, files } = useSame(
    useMemo(() => conversationYield(messages ?? NO_MESSAGES), [messages]),
  );
  const own = useMemo(() => ownViews(changes, files.length), [changes, files.length]);
  const column = useRightColumn(panel, companion ? [] : own);
  const [shown, show] = useCompanionTab(companion, messages && own);

  const windowPane = useChangesPane();
  const [opened, setOpened] = useState<ChangesTarget>();
  const { open } = useStableActions({
    open(target: ChangesTarget) {
      // Not among this column's views: another thread's changes, and those of a turn that didn't show what it changed.
      if (target.sessionId !== sessionId || (target.taskId && changes === 0)) return windowPane?.open(target);
      setOpened(target);
      column.showOwn(target.tab ?? 'changes');
    },
  });
  const columnPane = useMemo(() => ({ open, shown: opened }), [open, opened]);
  const changesPane = companion ? windowPane : columnPane;

  const { openChanges } = useStableActions({
    openChanges:
      changesPane && changes > 0
        ? () => changesPane.open({ sessionId, taskId: changedBy.at(-1), tab: 'changes' })
        : undefined,
  });

  const asked = companion ? companion.changes : opened;
  const taskId = changedBy.find((id) => id === asked?.taskId);
  const target = useMemo(() => ({ ...asked, sessionId, taskId }), [asked, sessionId, taskId]);

  return { shown, changesPane, openChanges, own, target, files, column, show };
}

function ownViews(changes: number, files: number): PaneViews['own'] {
  const views: PaneViews['own'] = [
    { value: 'changes', label: t('agent.changes'), count: changes },
    { value: 'files', label: t('agent.files'), count: files },
  ];
  return views.filter(({ count }) => count > 0);
}

/** `own` is absent until the conversation is read: a view that was asked for isn't lost before that. */
function useCompanionTab(companion: Companion | undefined, own: PaneViews['own'] | undefined) {
  const asked = useSame(companion?.changes);
  const [picked, setPicked] = useState<{ tab: PaneView; asked?: ChangesTarget }>();
  if (picked && picked.asked !== asked) setPicked(undefined);
  const tab = picked?.tab ?? (asked ? (asked.tab ?? 'changes') : 'conversation');
  const { show } = useStableActions({
    show(view: PaneView) {
      setPicked({ tab: view, asked });
      companion?.onTab?.(view);
    },
  });

  const shown = own?.some(({ value }) => value === tab) ? tab : 'conversation';
  const isLost = own !== undefined && shown !== tab;
  useEffect(() => {
    if (isLost) show('conversation');
  }, [isLost, show]);

  return [shown, show] as const;
}
