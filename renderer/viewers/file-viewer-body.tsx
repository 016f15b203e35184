/** A file in the viewer that its kind calls for. Pictures and texts are shown here, every other kind by the system. */
import { useState } from 'react';
import { type Viewer, viewerFor } from '../../main/conversation/files/viewers.ts';
import { useAnswer } from '../conversation/outputs/output-reads.ts';
import { ErrorNotice } from '../kit/feedback/error-notice.tsx';
import { Loading } from '../kit/feedback/skeleton.tsx';
import type { FileCommands } from '../kit/files/file-commands.ts';
import { Markdown } from '../kit/markdown/markdown.tsx';
import { ExternalPreview, type ViewedFile } from './external-preview.tsx';
import { readFileText } from './read-file.ts';
import styles from './viewers.module.css';

interface FileViewerBodyProps {
  file: ViewedFile;
  source: {
    /** Changes whenever the content may have. */
    revision: string;
    /** Makes the local copy. */
    prepare: () => Promise<{ url: string }>;
  };
  quickLook?: boolean;
  commands: FileCommands;
}

const TEXT_VIEWERS: readonly Viewer[] = ['markdown', 'text', 'json'];
const MAX_TEXT_BYTES = 256 * 1024;
const CANNOT_SHOW = 'Noriva cannot show this file here.';

export function FileViewerBody(props: FileViewerBodyProps) {
  const viewer = viewerFor(props.file.name, props.file.mimeType);
  if (viewer !== 'image' && !TEXT_VIEWERS.includes(viewer)) return <ExternalPreview {...props} />;
  return <LocalCopy key={props.source.revision} {...props} viewer={viewer} />;
}

function LocalCopy({ viewer, ...props }: FileViewerBodyProps & { viewer: Viewer }) {
  const [attempt, setAttempt] = useState(0);
  const [undrawable, setUndrawable] = useState(false);
  const copy = useAnswer(async () => {
    const { url } = await props.source.prepare();
    return { url, read: viewer === 'image' ? undefined : await readFileText(url, MAX_TEXT_BYTES) };
  }, String(attempt));

  if (copy.status === 'loading') return <Loading />;
  if (copy.status === 'failed')
    return <ErrorNotice message={copy.message} onRetry={() => setAttempt(attempt + 1)} />;
  const { url, read } = copy.result;
  if (undrawable || read?.truncated) return <ExternalPreview {...props} reason={CANNOT_SHOW} />;
  if (!read)
    return (
      <img className={styles.picture} src={url} alt={props.file.name} onError={() => setUndrawable(true)} />
    );
  if (viewer === 'markdown') return <Markdown source={read.text} kind="note" />;
  return <pre className={styles.text}>{read.text}</pre>;
}
