import { memo, useState } from 'react';
import { type ChangedFile, changeTotals } from '../../main/conversation/steps/edited-files.ts';
import { ChangeCounts } from '../conversation/changes/change-counts.tsx';
import { useChangesPane } from '../conversation/changes/changes-pane-context.ts';
import type { ChangesTarget } from '../conversation/changes/changes-target.ts';
import { ReviewButton } from '../conversation/review/review-button.tsx';
import { IconButton } from '../kit/controls/icon-button.tsx';
import { Empty } from '../kit/feedback/empty.tsx';
import { t } from '../kit/translator.ts';
import styles from './changes.module.css';
import { FileDiff } from './diff/file-diff.tsx';
import { FileList } from './file-list.tsx';
import { FileRow } from './file-row.tsx';
import { UndoButton } from './undo/undo-button.tsx';
import { PartialReceipt, UndoneNote } from './undo/undone-note.tsx';
import type { ChangedTurn } from './use-changed-turn.ts';
import { type Notice, useFileMenu } from './use-file-menu.ts';

interface Changes {
  target: ChangesTarget;
  turn: ChangedTurn;
}

interface ChangesBodyProps extends Changes {
  /** A file was put into the next message. */
  onUsed?: () => void;
}

export const ChangesBody = memo(function ChangesBody({ target, turn, onUsed }: ChangesBodyProps) {
  const { sessionId } = target;
  const { files, undone, provider, local } = turn;
  const [chosen, choose] = useState(0);
  const selected = Math.min(chosen, files.length - 1);
  const file = files[selected];
  const { notice, showMenu } = useFileMenu({ sessionId, local, selected: file?.path, onUsed });

  if (!file) return <NoFiles target={target} turn={turn} />;
  return (
    <div className={styles.body}>
      <Scope target={target} turn={turn} />
      {undone ? (
        <div className={styles.undone}>
          <ul aria-label={t('agent.changes-pane.files')} className={styles.files}>
            {files.map((each) => (
              <li key={each.path}>
                <FileRow file={each} />
              </li>
            ))}
          </ul>
          <UndoneNote undone={undone} />
        </div>
      ) : (
        <>
          <FileList files={files} selected={selected} onSelect={choose} onMenu={showMenu} />
          <FileDiff key={file.path} sessionId={sessionId} file={file} />
        </>
      )}
      <footer className={styles.foot}>
        {undone ? (
          <span className={styles.said}>
            {undone.at ? t('agent.undo.undone-at', { time: undone.at }) : t('agent.undo.undone')}
          </span>
        ) : (
          <>
            <Totals files={files} notice={notice} />
            {(provider === 'claude' || provider === 'codex') && (
              <ReviewButton sessionId={sessionId} provider={provider} folder={turn.folder} />
            )}
            <Undoing target={target} turn={turn} />
          </>
        )}
      </footer>
    </div>
  );
});

/** An agent can change files without showing how, and those can be put back too. */
function NoFiles({ target, turn }: Changes) {
  const { loaded, offer, partial, undone } = turn;
  if (!offer && !partial && !undone)
    return (
      loaded && (
        <Empty title={t(target.taskId ? 'agent.changes-pane.empty' : 'agent.changes-pane.empty-all')} />
      )
    );
  return (
    <div className={styles.alone}>
      <Undoing target={target} turn={turn} />
      {undone && <UndoneNote undone={undone} />}
    </div>
  );
}

function Scope({ target: { sessionId, taskId }, turn: { files, messages = 0, sentAt } }: Changes) {
  const pane = useChangesPane();
  if (!taskId)
    return (
      <p className={styles.scope}>
        {fileCount(files)} · {t('agent.changes-pane.across', { count: messages })}
      </p>
    );
  if (!pane) return null;
  return (
    <p className={styles.scope}>
      <span className={styles.chip}>
        {sentAt
          ? t('agent.changes-pane.from-message', { time: sentAt })
          : t('agent.changes-pane.from-a-message')}
        <IconButton
          small
          icon="close"
          label={t('agent.changes-pane.show-all')}
          onClick={() => pane.open({ sessionId, tab: 'changes' })}
        />
      </span>
    </p>
  );
}

function Totals({ files, notice }: { files: readonly ChangedFile[]; notice?: Notice }) {
  return (
    <span className={styles.said}>
      <span role="status" data-failed={notice?.failed}>
        {notice?.text}
      </span>
      {!notice && (
        <>
          {fileCount(files)} · <ChangeCounts {...changeTotals(files)} />
        </>
      )}
    </span>
  );
}

function Undoing({ target: { sessionId, taskId }, turn: { partial, offer, provider } }: Changes) {
  return (
    <>
      {partial && <PartialReceipt {...partial} />}
      {offer && taskId && provider && (
        <UndoButton key={`${sessionId} ${taskId}`} {...{ sessionId, taskId, offer, provider }} />
      )}
    </>
  );
}

function fileCount(files: readonly ChangedFile[]): string {
  return t('agent.changes-pane.file-count', { count: files.length });
}
