/**
 * A file in the viewer that its kind calls for, over a local copy that is made first. What has no viewer here, and
 * what can't be drawn, is left to the system.
 */
import { type ReactElement, type ReactNode, useState } from 'react';
import { typeName } from '../../main/conversation/files/file-kinds.ts';
import { type Viewer, viewerFor } from '../../main/conversation/files/viewers.ts';
import type { HtmlSource } from '../../main/files/html-frame.ts';
import { CardBoundary } from '../kit/cards/card-boundary.tsx';
import { useAnswer } from '../kit/data/use-answer.ts';
import { ErrorNotice } from '../kit/feedback/error-notice.tsx';
import { Loading } from '../kit/feedback/skeleton.tsx';
import type { FileCommands } from '../kit/files/file-commands.ts';
import type { ImageNeighbours } from '../kit/files/file-list.ts';
import { t } from '../kit/translator.ts';
import { ExternalPreview } from './external-preview.tsx';
import styles from './file-viewer-body.module.css';
import { isParsed, type ParsedKind } from './frame/lazy-viewers.tsx';
import { ParsedViewer } from './frame/parsed-viewer.tsx';
import type { ViewedFile } from './frame/viewer.ts';
import { HtmlViewer } from './html/html-viewer.tsx';
import { ImageViewer } from './media/image-viewer.tsx';
import { PdfViewer } from './media/pdf-viewer.tsx';
import { AudioViewer, VideoViewer } from './media/players.tsx';

/** What a file's content is read from. */
export interface FileSource {
  /** Changes whenever the content may have. */
  revision: string;
  /** Makes the local copy. */
  prepare: () => Promise<{ url: string }>;
  /** How many milliseconds the file must be in sight before that is worth it. */
  stay?: () => number;
}

interface FileViewerBodyProps {
  file: ViewedFile;
  source: FileSource;
  /** Where the core finds a page, which it draws itself. */
  frame: HtmlSource;
  quickLook?: boolean;
  commands: FileCommands;
  /** The pictures around this one. */
  neighbours?: ImageNeighbours<ViewedFile>;
  onStep?: (fileId: string) => void;
  onOpenSession?: (sessionId: string) => void;
  /** There is little room. */
  compact?: boolean;
  openLabel?: string;
  openOnly?: boolean;
  /** The host's own word on a file that can't be had. */
  unavailable?: (message: string, onRetry: () => void) => ReactNode;
}

const ALONE: ImageNeighbours<ViewedFile> = { position: 1, total: 1 };
const nowhere = () => {};

export function FileViewerBody(props: FileViewerBodyProps) {
  const viewer = viewerFor(typeName(props.file), props.file.mimeType);
  return (
    <div className={styles.body} data-viewer={viewer}>
      {viewer === 'external' ? <ExternalPreview {...props} /> : <LocalCopy {...props} viewer={viewer} />}
    </div>
  );
}

function LocalCopy(props: FileViewerBodyProps & { viewer: Exclude<Viewer, 'external'> }) {
  const { viewer, file, source, frame, compact = false, unavailable } = props;
  const [attempt, setAttempt] = useState(0);
  const copy = `${source.revision}#${attempt}`;
  const prepared = useAnswer(source.prepare, copy, source.stay);
  const [undrawable, setUndrawable] = useState<string>();
  const onRetry = () => setAttempt(attempt + 1);

  const failed = prepared.status === 'failed' ? prepared.message : undefined;
  const url = prepared.status === 'ready' ? prepared.result.url : undefined;
  const elsewhere = <ExternalPreview {...props} reason={t('files.cannot-show')} />;

  if (failed !== undefined && unavailable) return unavailable(failed, onRetry);
  if (isParsed(viewer))
    return (
      <CardBoundary of={copy} instead={elsewhere}>
        <ParsedViewer
          kind={viewer}
          copy={{ file, url, copy, failed, onRetry }}
          beside={frame.kind === 'output'}
          compact={compact}
        />
      </CardBoundary>
    );
  if (failed !== undefined) return <ErrorNotice message={failed} onRetry={onRetry} />;
  if (url === undefined) return <Loading />;
  if (undrawable === copy) return elsewhere;
  return <DrawnFile {...props} viewer={viewer} url={url} onFailed={() => setUndrawable(copy)} />;
}

interface DrawnFileProps extends FileViewerBodyProps {
  viewer: Exclude<Viewer, ParsedKind | 'external'>;
  url: string;
  onFailed: () => void;
}

/** What the browser draws by itself. */
function DrawnFile({ viewer, ...props }: DrawnFileProps): ReactElement {
  const { file, url, frame, commands, neighbours = ALONE, onStep = nowhere, compact = false } = props;
  switch (viewer) {
    case 'image':
      return (
        <ImageViewer
          file={file}
          url={url}
          neighbours={neighbours}
          onStep={onStep}
          compact={compact}
          onFailed={props.onFailed}
        />
      );
    case 'audio':
      return <AudioViewer {...props} />;
    case 'video':
      return <VideoViewer {...props} />;
    case 'pdf':
      return <PdfViewer file={file} url={url} />;
    case 'html':
      return <HtmlViewer file={file} frame={frame} commands={commands} />;
  }
}
