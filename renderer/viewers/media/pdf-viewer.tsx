import type { ViewedFile } from '../frame/viewer.ts';
import styles from './pdf-viewer.module.css';

/** The browser has a viewer of its own for these. Its side panel would take half of the room. */
export function PdfViewer({ file, url }: { file: ViewedFile; url: string }) {
  return <iframe className={styles.pages} src={`${url}#navpanes=0`} title={file.name} />;
}
