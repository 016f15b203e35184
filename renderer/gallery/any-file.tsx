/*
 * Takes a file picked from disk, makes viewer props of it and draws it with the viewer that its
 * name's ending selects. No upload is involved: the bytes are read through an object URL.
 */
import { useState } from 'react';
import { ZipViewer } from '../viewers/archive/zip-viewer.tsx';
import { CodeViewer } from '../viewers/code/code-viewer.tsx';
import { DocxViewer } from '../viewers/document/docx-viewer.tsx';
import type { ViewerProps } from '../viewers/frame/viewer.ts';
import { JsonViewer } from '../viewers/json/json-viewer.tsx';
import { MarkdownViewer } from '../viewers/markdown/markdown-viewer.tsx';
import { SheetViewer } from '../viewers/sheet/sheet-viewer.tsx';
import { copyOf, FilePlace } from './frame/file-place.tsx';
import type { Specimens } from './frame/groups.ts';

/** Put any file in, to see what its viewer makes of it. */
function AnyFile() {
  // The viewer is keyed by the copy's url, so a copy with another url mounts afresh instead of
  // inheriting the former file's state.
  const [copy, setCopy] = useState<ViewerProps>();
  return (
    <>
      <input
        type="file"
        aria-label="A file"
        onChange={({ target }) => {
          // A picker that ends without a file leaves the earlier copy on show.
          const [file] = target.files ?? [];
          // A blob without any bytes can't be asked for its first, as the core's files can.
          if (file) setCopy(copyOf(file.name, file.size > 0 ? URL.createObjectURL(file) : 'data:,'));
        }}
      />
      <FilePlace>{copy && <Viewer key={copy.url} {...copy} />}</FilePlace>
    </>
  );
}

function Viewer(copy: ViewerProps) {
  const { name } = copy.file;
  if (/\.(?:xlsx|ods|xls|csv|tsv)$/.test(name)) return <SheetViewer {...copy} />;
  if (name.endsWith('.docx')) return <DocxViewer {...copy} />;
  if (name.endsWith('.zip')) return <ZipViewer {...copy} />;
  if (name.endsWith('.json')) return <JsonViewer {...copy} />;
  if (name.endsWith('.md')) return <MarkdownViewer {...copy} />;
  // Whatever matched no ending above, a name without one included, is drawn as code.
  return <CodeViewer {...copy} />;
}

export const specimens: Specimens = { 'Any file': AnyFile };
