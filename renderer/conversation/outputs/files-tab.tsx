/*
 * Lists a conversation's files, one row for each path, and opens the newest version in the
 * system's preview when a row is pressed. The newest outputs are gathered first and given to
 * `useOutputInfo`, whose answers are looked up by output id to word each row. A preview that fails
 * leaves its message under the list.
 */
import { useMemo, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { Empty } from '../../kit/feedback/empty.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import type { ConversationFile } from './conversation-files.ts';
import styles from './files-tab.module.css';
import { useOutputInfo } from './output-reads.ts';
import { outputIcon, outputMeta, outputStateLine, outputStatus } from './output-words.ts';

interface FilesTabProps {
  sessionId: string;
  files: readonly ConversationFile[];
  loaded?: boolean;
  /** The file that was asked for, by any of its versions. */
  outputId?: string;
}

/** The files that a conversation made. A press shows one in the system's preview. */
export function FilesTab({ sessionId, files, loaded = true, outputId }: FilesTabProps) {
  const { outputs } = useApi().agents;
  const [failure, setFailure] = useState<string>();
  // `versions` has the newest first and is never empty, so the first entry can be taken unchecked.
  // The memo keeps the list the same between renders, such as those that a failure causes, until
  // `files` changes.
  const latest = useMemo(() => files.map(({ versions: [newest] }) => newest.output), [files]);
  const infos = useOutputInfo(sessionId, latest);

  function preview(id: string) {
    // An earlier failure goes away as soon as another preview is tried.
    setFailure(undefined);
    outputs.act(sessionId, id, 'preview').catch((error) => setFailure(failureText(error)));
  }

  // The empty notice waits for `loaded`, so that a list still on its way isn't reported as empty.
  // A row counts as current if any version matches `outputId`: asked for the oldest of three, it
  // is marked, though a press still previews the newest.
  return (
    <div className={styles.files}>
      {loaded && files.length === 0 && <Empty title="Nothing made in this conversation yet" />}
      <ul aria-label="Files">
        {files.map(({ path, folder, versions }) => {
          const [{ output }] = versions;
          const info = infos[output.id];
          return (
            <li key={path}>
              <button
                type="button"
                title={path}
                aria-current={versions.some((version) => version.output.id === outputId)}
                onClick={() => preview(output.id)}
              >
                <Icon name={outputIcon(output)} />
                <span className={styles.name}>
                  {folder}
                  <b>{output.name}</b>
                </span>
                <small>
                  {outputStateLine(output, outputStatus(output, info), 'row') ?? outputMeta(output, info)}
                </small>
              </button>
            </li>
          );
        })}
      </ul>
      {failure && <InlineError>{failure}</InlineError>}
    </div>
  );
}
