/**
 * The viewers that parse a file themselves. What they parse with is large, so each comes with the first file of its
 * kind.
 */
import { lazy } from 'react';
import type { Viewer } from '../../../main/conversation/files/viewers.ts';

export const ZipViewer = lazy(async () => ({
  default: (await import('../archive/zip-viewer.tsx')).ZipViewer,
}));
export const CodeViewer = lazy(async () => ({
  default: (await import('../code/code-viewer.tsx')).CodeViewer,
}));
export const DocxViewer = lazy(async () => ({
  default: (await import('../document/docx-viewer.tsx')).DocxViewer,
}));
export const JsonViewer = lazy(async () => ({
  default: (await import('../json/json-viewer.tsx')).JsonViewer,
}));
export const MarkdownViewer = lazy(async () => ({
  default: (await import('../markdown/markdown-viewer.tsx')).MarkdownViewer,
}));
export const SheetViewer = lazy(async () => ({
  default: (await import('../sheet/sheet-viewer.tsx')).SheetViewer,
}));

const PARSED = ['sheet', 'docx', 'zip', 'json', 'text', 'markdown'] as const satisfies Viewer[];
export type ParsedKind = (typeof PARSED)[number];

export function isParsed(viewer: Viewer): viewer is ParsedKind {
  return PARSED.some((kind) => kind === viewer);
}
