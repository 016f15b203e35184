/** The files that a message carries or names, each as a small pill. */
import { dotted } from '../../../main/base/values/text.ts';
import { outputKind } from '../../../main/conversation/files/conversation-files.ts';
import { hasThumbnail } from '../../../main/conversation/files/file-kinds.ts';
import type { FileReference } from '../../../main/conversation/message/handed-context.ts';
import { useApi } from '../../kit/api.tsx';
import { betweenSteps } from '../../kit/data/library-changes.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { formatBytes } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { referenceCaption } from '../../kit/references/captions.ts';
import { t } from '../../kit/translator.ts';
import { outputIcon, outputTypeName } from './output-words.ts';
import styles from './outputs.module.css';

/** A file of the library that a message names without carrying it. */
export interface NamedFile {
  id: string;
  title?: string;
}

interface SentFilesProps {
  sessionId: string;
  files: readonly FileReference[];
  named?: readonly NamedFile[];
  /** The message is still on its way. */
  pending?: boolean;
}

export function SentFiles({ sessionId, files, named = [], pending = false }: SentFilesProps) {
  // Keeps an empty, labelled group off the page when the message has no files of either sort.
  if (files.length === 0 && named.length === 0) return null;
  return (
    <fieldset className={styles.pills} aria-label={t('files.made.carried')}>
      {files.map((file) => (
        <SentFile key={file.id} sessionId={sessionId} file={file} pending={pending} />
      ))}
      {named.map((file) => (
        <NamedSentFile key={file.id} file={file} />
      ))}
    </fieldset>
  );
}

/**
 * Draws one carried file. While the message is pending it is a plain span, which can't be clicked;
 * afterwards it is a button that asks for the file's preview. Both wrap the same face, so the pill
 * keeps its content when it changes over.
 */
export function SentFile({
  sessionId,
  file,
  pending,
}: {
  sessionId: string;
  file: FileReference;
  pending?: boolean;
}) {
  const { agents } = useApi();
  // The hook runs for every file, as hooks can't be skipped, and is told by its last argument
  // whether a picture is wanted.
  const thumb = useSentThumb(sessionId, file, outputKind(file) === 'image');
  // A thumbnail wins even while the message is pending; the spinner shows only when there is none,
  // and the type's icon only once nothing is pending.
  const face = (
    <>
      {thumb ? (
        <img src={thumb} alt={file.name} draggable={false} />
      ) : pending ? (
        <Spinner />
      ) : (
        <Icon name={outputIcon(file)} />
      )}
      <span className={styles.name}>{file.name}</span>
    </>
  );
  if (pending)
    return (
      <span
        className={styles.pill}
        data-status="uploading"
        title={dotted(file.name, t('files.made.uploading'))}
      >
        {face}
      </span>
    );
  return (
    <button
      type="button"
      className={styles.pill}
      aria-label={t('files.attach.open', { name: file.name })}
      title={`${file.name} · ${outputTypeName(file)} · ${formatBytes(file.bytes)}`}
      onClick={() => agents.attachments.preview(sessionId, file.id).catch(() => {})}
    >
      {face}
    </button>
  );
}

/**
 * Gives the thumbnail's source, or undefined while it is loading, when there is none and when none
 * is wanted. An unwanted file resolves to null without a call to the core.
 */
function useSentThumb(sessionId: string, { id }: FileReference, wanted: boolean): string | undefined {
  const { agents } = useApi();
  const read = async () => (wanted ? agents.attachments.thumbnail(sessionId, id) : null);
  // `wanted` is in the key so that the null of an unwanted read is never taken for the answer of a
  // wanted one.
  const key = `sent-thumb:${sessionId}:${id}:${wanted}`;
  return useAsync(read, key, wanted ? ['events'] : [], betweenSteps(sessionId)).data ?? undefined;
}

/**
 * Draws a file known only by its id and perhaps a title. It has no click of its own, and the
 * default icon stands in until a thumbnail comes, or for good when there is none.
 */
export function NamedSentFile({ file: { id, title } }: { file: NamedFile }) {
  const { files } = useApi();
  // The title is the only hint at the file's type, so without one no thumbnail is asked for.
  const wanted = title !== undefined && hasThumbnail(title);
  const read = async () => (wanted ? files.thumbnail(id) : null);
  // A title that arrives later can turn `wanted` from false to true, which changes the key and
  // starts a real read.
  const thumb = useAsync(read, `named-thumb:${id}:${wanted}`, ['files']).data;
  return (
    <span className={styles.pill} title={title}>
      {thumb ? <img src={thumb} alt="" draggable={false} /> : <Icon name="fileDefault" />}
      <span className={styles.name}>{title || referenceCaption({ kind: 'file' })}</span>
    </span>
  );
}
