/*
 * Opens sample files in the real viewers for code, JSON, sheets, documents and archives. Sample
 * turns a file name into an address the browser can read, wraps it in a copy, and hands that to
 * the viewer its child function draws. Documents and archives also stand inside Reading.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { t } from '../kit/translator.ts';
import { ZipViewer } from '../viewers/archive/zip-viewer.tsx';
import { CodeViewer } from '../viewers/code/code-viewer.tsx';
import { DocxViewer } from '../viewers/document/docx-viewer.tsx';
import type { ViewerProps } from '../viewers/frame/viewer.ts';
import { JsonViewer } from '../viewers/json/json-viewer.tsx';
import { SheetViewer } from '../viewers/sheet/sheet-viewer.tsx';
import { copyOf, FilePlace, Reading } from './frame/file-place.tsx';
import type { Specimens } from './frame/groups.ts';

/**
 * Not eager, so each entry is a function that loads its file's address when called, and a sample
 * is loaded only when it is shown.
 */
const samples = import.meta.glob<string>('../../standins/services/accounts/mika/samples/*', {
  query: '?url&inline',
  import: 'default',
});

/**
 * Goes from loader to inlined address, to bytes, to an object URL, so a viewer gets a blob
 * address. The name must be a file in the samples folder.
 */
async function addressOf(name: string): Promise<string> {
  const sample = samples[`../../standins/services/accounts/mika/samples/${name}`];
  return URL.createObjectURL(await (await fetch((await sample?.()) ?? '')).blob());
}

interface SampleProps {
  name: string;
  /**
   * A function rather than an element, because the copy doesn't exist until the address is there.
   */
  children: (copy: ViewerProps) => ReactNode;
}

function Sample({ name, children }: SampleProps) {
  const [url, setUrl] = useState<string>();
  useEffect(() => {
    addressOf(name).then(setUrl);
  }, [name]);
  // On the first render the address is undefined, so the frame stands empty and the viewer mounts
  // only once it has a file.
  return <FilePlace>{url && children(copyOf(name, url))}</FilePlace>;
}

export const specimens: Specimens = {
  Code: () => <Sample name="price-of-stay.py">{(copy) => <CodeViewer {...copy} />}</Sample>,
  JSON: () => <Sample name="harbours.json">{(copy) => <JsonViewer {...copy} />}</Sample>,
  'A copy from before': () => (
    <Sample name="harbours.json">{(copy) => <JsonViewer {...copy} failed={t('files.not-read')} />}</Sample>
  ),
  Sheet: () => <Sample name="berth-prices.xlsx">{(copy) => <SheetViewer {...copy} />}</Sample>,
  Document: () => (
    <Sample name="welcome-letter.docx">
      {(copy) => (
        <Reading>
          <DocxViewer {...copy} />
        </Reading>
      )}
    </Sample>
  ),
  Archive: () => (
    <Sample name="old-exports.zip">
      {(copy) => (
        <Reading>
          <ZipViewer {...copy} />
        </Reading>
      )}
    </Sample>
  ),
};
