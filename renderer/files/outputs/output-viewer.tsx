/*
 * Shows one version of a file an agent made: a bar with its name, the last failure and the
 * buttons, and the viewer below. The bytes are fetched through `prepare`, which the viewer body is
 * given to call. If they cannot be had, the error message decides between an explanation of the
 * file's state and a general notice with a retry. Failures of commands go up through `onFailure`
 * and return as `failure`.
 */
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import { viewerFor } from '../../../main/conversation/files/viewers.ts';
import type { OutputInfo } from '../../../main/files/output-info.ts';
import {
  hasBytes,
  type OutputStatus,
  outputIcon,
  outputStatus,
} from '../../conversation/outputs/output-words.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { onAny, onThis } from '../../kit/formats/device-wording.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { FileViewerBody } from '../../viewers/file-viewer-body.tsx';
import styles from './output-viewer.module.css';
import { useOutputCommands } from './use-output-commands.ts';

interface OutputViewerProps {
  sessionId: string;
  output: AgentOutput;
  /** Unknown for an earlier version. */
  info?: OutputInfo;
  /** Why the last command came to nothing. */
  failure: string | undefined;
  onFailure: (text: string | undefined) => void;
  /** Opens the file's menu under the button. */
  onMore: (under: Element) => void;
}

/** Tells this failure from others. Nobody reads it. */
const NOT_HERE = 'not-here';

/** A file that an agent made, in the viewer of its kind. */
export function OutputViewer(props: OutputViewerProps) {
  const { sessionId, output, info, failure, onFailure, onMore } = props;
  const { outputs } = useApi().agents;
  // One set for the button in the bar and for the viewer body, so a command behaves the same from
  // either place.
  const commands = useOutputCommands(sessionId, output, onFailure);
  // Also a part of the `revision` below. The revision thus changes when an upload ends, though id
  // and hash stay the same.
  const status = outputStatus(output, info);
  // The hash is handed to the viewer as `updatedAt`: it differs when the content does, which a
  // name or a size need not.
  const { id, name, mime, bytes, sha256 } = output;
  // A kind marked `external` has no viewer, so the bar leaves out its open button; that button
  // also needs the bytes to be there.
  const hasViewer = viewerFor(name, mime) !== 'external';

  // Turns an answer that is not ok into an error, with `NOT_HERE` as its message for `unavailable`
  // to compare. If the call itself rejects, its own message goes through and ends in the notice
  // with a retry.
  async function prepare() {
    const prepared = await outputs.prepare(sessionId, id);
    if (!prepared.ok) throw new Error(NOT_HERE);
    return prepared;
  }

  return (
    <section className={styles.viewer} aria-label={name}>
      <header className={styles.bar}>
        <b title={name}>{name}</b>
        {failure && (
          <span role="alert" className={styles.failure}>
            {failure}
          </span>
        )}
        {hasViewer && hasBytes(output, info) && (
          <Button size="small" onClick={commands.open}>
            {t('files.made.open')}
            <Icon name="arrowUpRight" />
          </Button>
        )}
        <IconButton
          small
          icon="menuDots"
          label={t('agent.more')}
          opens="menu"
          onClick={({ currentTarget }) => onMore(currentTarget)}
        />
      </header>
      <FileViewerBody
        file={{ id, name, mimeType: mime, size: bytes, updatedAt: sha256 }}
        source={{ revision: [id, sha256, status].join(':'), prepare }}
        frame={{ kind: 'output', sessionId, outputId: id }}
        quickLook={false}
        compact
        openLabel={t('files.open-default')}
        openOnly
        commands={commands}
        unavailable={(message, onRetry) =>
          message === NOT_HERE ? (
            <Unavailable output={output} status={status} />
          ) : (
            <ErrorNotice message={message} onRetry={onRetry} />
          )
        }
      />
    </section>
  );
}

/**
 * Both texts are looked up by status: `uploading` takes `files.made.unavailable.uploading` and the
 * same key with `-why`. A new status therefore needs both in the translations.
 */
function Unavailable({ output, status }: { output: AgentOutput; status: OutputStatus }) {
  return (
    <div className={styles.unavailable}>
      <Icon name={outputIcon(output)} />
      <strong>{onThis(t(`files.made.unavailable.${status}`))}</strong>
      <p>{onAny(t(`files.made.unavailable.${status}-why`))}</p>
    </div>
  );
}
