/*
 * Shows the files of a conversation as rows above a viewer, with a footer that puts the shown one
 * into the next message. `usePicked` holds the id of the chosen version, and `MadeFiles` turns it
 * into a file and an output on each render. Rows, viewer and footer all work on that output, and
 * their commands share one `useOutputMenu`, whose notices and failures are shown here.
 */
import { useEffect, useMemo, useState } from 'react';
import type { ConversationFile } from '../../conversation/outputs/conversation-files.ts';
import { useOutputInfo } from '../../conversation/outputs/output-reads.ts';
import { hasBytes } from '../../conversation/outputs/output-words.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Empty } from '../../kit/feedback/empty.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';
import styles from './files-tab.module.css';
import { OutputRows } from './output-rows.tsx';
import { OutputViewer } from './output-viewer.tsx';
import { useOutputMenu } from './use-output-menu.ts';

interface FilesTabProps {
  sessionId: string;
  files: readonly ConversationFile[];
  /**
   * While this is false and there are no files, the tab stays blank rather than claim that none
   * were made.
   */
  loaded?: boolean;
  /** The file that was asked for, by any of its versions. */
  outputId?: string;
  /** A file was put into the next message. */
  onUsed?: () => void;
}

/** The files that a conversation made, and the chosen one of them in its viewer. */
export function FilesTab({ files, loaded = true, ...rest }: FilesTabProps) {
  // Passed on as `first`, so that `MadeFiles` has a file to fall back on and needs no case for an
  // empty list.
  const [first] = files;
  if (first) return <MadeFiles {...rest} files={files} first={first} />;
  return loaded && <Empty title={t('files.made.none')} />;
}

interface MadeFilesProps extends Omit<FilesTabProps, 'loaded'> {
  first: ConversationFile;
}

function MadeFiles({ sessionId, files, first, outputId, onUsed }: MadeFilesProps) {
  const { outputs } = useApi().agents;
  // Asked for the newest versions only, so an earlier one has no entry in `infos`. The memo keeps
  // the list the same until `files` changes.
  const infos = useOutputInfo(
    sessionId,
    useMemo(() => files.map(({ versions: [newest] }) => newest.output), [files]),
  );
  const { picked, pick, unfolded, fold } = usePicked(files, outputId);
  // The picked id may belong to any version of a file. If it is undefined or no longer found, the
  // first file is shown in its newest version.
  const file = files.find(({ versions }) => versions.some(({ output }) => output.id === picked)) ?? first;
  const [newest] = file.versions;
  const { output } = file.versions.find((version) => version.output.id === picked) ?? newest;
  // Comparing the objects is enough, as both come from the same `versions` array.
  const isEarlier = output !== newest.output;

  const menu = useOutputMenu({
    sessionId,
    infoOf: ({ id }) => infos[id],
    isEarlier: ({ id }) => !files.some(({ versions }) => versions[0].output.id === id),
    onUsed,
  });
  const { clear, said } = menu;

  const { id } = output;
  // Runs when another output is shown: what was said about the last one goes, and the opening is
  // reported. A failed report is ignored, since the viewer does not depend on it. `clear` must
  // keep its identity between renders, or each render would report again.
  useEffect(() => {
    clear();
    outputs.opened(sessionId, id, 'viewer').catch(() => {});
  }, [outputs, sessionId, id, clear]);

  // The reason why the button is disabled, or undefined if the file can be used. Being an earlier
  // version is tested first, so that reason wins where both apply.
  const unusable = isEarlier
    ? t('files.made.latest-only')
    : hasBytes(output, infos[id])
      ? undefined
      : onThis(t('files.made.not-stored'));

  return (
    <div className={styles.tab}>
      <OutputRows
        files={files}
        infos={infos}
        selectedId={id}
        onSelect={pick}
        onMenu={menu.openAtPointer}
        unfolded={unfolded}
        onFold={fold}
      />
      <OutputViewer
        key={`${id} ${isEarlier}`}
        sessionId={sessionId}
        output={output}
        info={infos[id]}
        failure={said.failure}
        onFailure={menu.fail}
        onMore={(button) => menu.openUnder(button, output)}
      />
      <footer className={styles.foot}>
        <span role="status">
          {said.notice ?? t('agent.changes-pane.file-count', { count: files.length })}
        </span>
        <Button
          size="small"
          title={unusable}
          disabled={unusable !== undefined || menu.isBusy}
          onClick={() => menu.use(output)}
        >
          {t('files.made.use')}
        </Button>
      </footer>
    </div>
  );
}

/** Which version is shown. What is asked for from outside wins when it changes, and is then in sight. */
function usePicked(files: readonly ConversationFile[], asked: string | undefined) {
  const [held, setHeld] = useState<{ asked?: string; picked?: string }>({ asked, picked: asked });
  // Set during the render, so React renders again with the new request before it draws the old
  // one. Storing `asked` too makes the condition false the second time.
  if (held.asked !== asked) setHeld({ asked, picked: asked });
  const [unfolded, setUnfolded] = useState<ReadonlySet<string>>(new Set());

  // The files may come after the question for one of them.
  const [shownFor, setShownFor] = useState<string>();
  // The newest version has a row of its own anyway, so only a request for an earlier one needs its
  // file unfolded.
  const old = files.find(({ versions }) => versions.slice(1).some(({ output }) => output.id === asked));
  // Done once for each request. Without `shownFor` the state would be set in render after render,
  // and the user could not fold the file again.
  if (old && shownFor !== asked) {
    setShownFor(asked);
    setUnfolded(new Set([...unfolded, old.path]));
  }

  return {
    picked: held.picked,
    // Keeps the current `asked`, or the next render would take it for a new request and undo the
    // pick.
    pick: (picked: string) => setHeld({ asked, picked }),
    unfolded,
    // Adds the path or takes it out, in a new set, since React would not see a change within the
    // old one.
    fold(path: string) {
      const others = [...unfolded].filter((each) => each !== path);
      setUnfolded(new Set(unfolded.has(path) ? others : [...others, path]));
    },
  };
}
