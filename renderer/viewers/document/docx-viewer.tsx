import { type MouseEvent, useLayoutEffect, useMemo, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { Empty } from '../../kit/feedback/empty.tsx';
import { t } from '../../kit/translator.ts';
import { useViewerContent, type ViewerProps } from '../frame/viewer.ts';
import { ViewerContent } from '../frame/viewer-content.tsx';
import styles from './docx-viewer.module.css';
import { loadDocument, type ReadDocument } from './load-document.ts';

/** A word-processing document as text to read. */
export function DocxViewer(copy: ViewerProps) {
  const { size } = copy.file;
  const content = useViewerContent('docx', copy, (url) => loadDocument(url, size));
  return (
    <ViewerContent of={content} retries>
      {(document) =>
        document === 'too-large' ? (
          <Empty title={t('files.no-preview')}>{t('files.too-large')}</Empty>
        ) : (
          <Document {...document} />
        )
      }
    </ViewerContent>
  );
}

function Document({ html, pictures }: ReadDocument) {
  const { app } = useApi();
  const addresses = useAddresses(pictures);

  /** The window itself never follows a link. */
  function click(event: MouseEvent) {
    const link = event.target instanceof Element ? event.target.closest('a') : null;
    if (!link) return;
    event.preventDefault();
    const address = link.getAttribute('href') ?? '';
    // Where no browser opens, the link stays to be clicked again.
    if (event.type === 'click' && address.startsWith('https://')) app.openExternal(address).catch(() => {});
  }

  const drawn = useMemo(
    () =>
      addresses && html.replace(/ src="picture:(\d+)"/g, (_, place) => ` src="${addresses[place] ?? ''}"`),
    [html, addresses],
  );
  if (drawn === undefined) return null;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the links in it take the keys, and answer with a click
    // biome-ignore lint/a11y/noStaticElementInteractions: what is clicked are the links in it
    <div
      className={styles.document}
      onClick={click}
      onAuxClick={click}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: it was built from what is allowed
      dangerouslySetInnerHTML={{ __html: drawn }}
    />
  );
}

/** Addresses of the pictures for as long as they are shown: each holds its picture in memory. */
function useAddresses(pictures: readonly Blob[]): readonly string[] | undefined {
  const [addresses, setAddresses] = useState<readonly string[]>();
  useLayoutEffect(() => {
    const made = pictures.map((picture) => URL.createObjectURL(picture));
    setAddresses(made);
    return () => made.forEach(URL.revokeObjectURL);
  }, [pictures]);
  return addresses;
}
