import { useMemo } from 'react';
import { PreviewBaseContext } from '../../kit/markdown/contexts.ts';
import { previewBaseOf } from '../../kit/markdown/preview-images.ts';
import { t } from '../../kit/translator.ts';
import { MarkdownText } from '../../notes/markdown-text.tsx';
import { opening, readFileText, useViewerContent, type ViewerProps } from '../frame/viewer.ts';
import { ViewerContent } from '../frame/viewer-content.tsx';

const MARKDOWN_MAX_BYTES = 256 * 1024;

interface MarkdownViewerProps extends ViewerProps {
  /** The file lies in an agent's folder, and the pictures that it names beside it. */
  beside?: boolean;
}

export function MarkdownViewer({ beside = false, ...copy }: MarkdownViewerProps) {
  const content = useViewerContent('markdown', copy, (url) =>
    opening(readFileText(url, MARKDOWN_MAX_BYTES), t('files.not-read')),
  );
  const { url } = copy;
  const base = useMemo(() => (beside && url ? previewBaseOf(url) : undefined), [beside, url]);
  return (
    <PreviewBaseContext value={base}>
      <ViewerContent of={content}>
        {({ text, truncated }) => <MarkdownText text={text} truncated={truncated} markdown />}
      </ViewerContent>
    </PreviewBaseContext>
  );
}
