import { useMemo, useState } from 'react';
import { type ChangesTarget, sameChanges } from '../conversation/changes/changes-target.ts';
import { conversationFiles } from '../conversation/outputs/conversation-files.ts';
import { useSettled } from '../conversation/streaming/use-streaming.ts';
import { FilesTab } from '../files/outputs/files-tab.tsx';
import { Toolbar } from '../kit/columns/toolbar.tsx';
import { IconButton } from '../kit/controls/icon-button.tsx';
import { SegmentedControl } from '../kit/controls/segmented-control.tsx';
import { useConversation } from '../kit/threads/use-conversation.ts';
import { t } from '../kit/translator.ts';
import styles from './changes.module.css';
import { ChangesBody } from './changes-body.tsx';
import { type ChangedTurn, useChangedTurn } from './use-changed-turn.ts';

interface ChangesPaneProps {
  target: ChangesTarget;
  /** A tab is closed by its panel. */
  onClose?: () => void;
}

/** What an agent changed and made, away from its conversation. */
export function ChangesPane({ target, onClose }: ChangesPaneProps) {
  const { sessionId, taskId, outputId, tab = 'changes' } = target;
  const turn = useChangedTurn(target);
  const files = useConversationFiles(sessionId);
  const [chosen, choose] = useState({ target, view: tab });
  if (!sameChanges(chosen.target, target)) choose({ target, view: tab });
  const { view } = chosen;
  const name = t(`agent.${view}`);

  return (
    <section className={styles.pane} aria-label={name}>
      <Toolbar
        actions={onClose && <IconButton icon="close" label={t('agent.close')} small onClick={onClose} />}
      >
        <h2>{name}</h2>
        <p className={styles.subtitle}>{view === 'changes' ? subtitleOf(turn, taskId) : turn.title}</p>
      </Toolbar>
      <div className={styles.switch}>
        <SegmentedControl
          label={t('agent.views.changes-or-files')}
          options={[
            { value: 'changes', label: t('agent.changes'), count: turn.files.length },
            { value: 'files', label: t('agent.files'), count: files.length },
          ]}
          value={view}
          onChange={(to) => choose({ target, view: to })}
        />
      </div>
      {view === 'changes' ? (
        <ChangesBody key={`${sessionId} ${taskId}`} target={target} turn={turn} />
      ) : (
        <FilesTab sessionId={sessionId} files={files} loaded={turn.loaded} outputId={outputId} />
      )}
    </section>
  );
}

function useConversationFiles(sessionId: string) {
  const { data } = useConversation(sessionId);
  const messages = useSettled(data && data.provider !== 'tovra' ? data : undefined).settled?.messages;
  return useMemo(() => conversationFiles(messages ?? []), [messages]);
}

function subtitleOf({ title, undone }: ChangedTurn, taskId: string | undefined): string | undefined {
  if (title === undefined || !taskId) return title;
  if (!undone) return t('agent.changes-pane.subtitle', { title });
  return undone.at
    ? t('agent.undo.subtitle-at', { title, time: undone.at })
    : t('agent.undo.subtitle', { title });
}
