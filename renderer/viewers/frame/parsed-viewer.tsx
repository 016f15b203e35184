import { type ReactElement, Suspense } from 'react';
import { Loading } from '../../kit/feedback/skeleton.tsx';
import {
  CodeViewer,
  DocxViewer,
  JsonViewer,
  MarkdownViewer,
  type ParsedKind,
  SheetViewer,
  ZipViewer,
} from './lazy-viewers.tsx';
import styles from './parsed-viewer.module.css';
import type { ViewerProps } from './viewer.ts';

interface ParsedViewerProps {
  kind: ParsedKind;
  copy: ViewerProps;
  /** The file lies in an agent's folder, among the files that it names. */
  beside: boolean;
  compact: boolean;
}

/** Is there before the local copy: what was read of this version earlier shows at once. */
export function ParsedViewer(props: ParsedViewerProps) {
  return <Suspense fallback={<Loading />}>{viewerOf(props)}</Suspense>;
}

function viewerOf({ kind, copy, beside, compact }: ParsedViewerProps): ReactElement {
  switch (kind) {
    case 'sheet':
      return <SheetViewer {...copy} />;
    case 'json':
      return <JsonViewer {...copy} />;
    case 'text':
      return <CodeViewer {...copy} bare={compact} />;
    case 'docx':
      return (
        <div className={styles.reading}>
          <DocxViewer {...copy} />
        </div>
      );
    case 'zip':
      return (
        <div className={styles.reading}>
          <ZipViewer {...copy} />
        </div>
      );
    case 'markdown':
      return (
        <div className={styles.reading}>
          <MarkdownViewer {...copy} beside={beside} />
        </div>
      );
  }
}
