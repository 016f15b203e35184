import { useState } from 'react';
import type { HtmlSource } from '../../../main/files/html-frame.ts';
import { Button } from '../../kit/controls/button.tsx';
import type { FileCommands } from '../../kit/files/file-commands.ts';
import { t } from '../../kit/translator.ts';
import type { ViewedFile } from '../frame/viewer.ts';
import styles from './html-viewer.module.css';
import { useNativeFrame } from './use-native-frame.ts';

interface HtmlViewerProps {
  file: ViewedFile;
  frame: HtmlSource;
  commands: Pick<FileCommands, 'browser'>;
}

/** The page itself is drawn by the core, over the box: nobody's HTML is ever part of this page. */
export function HtmlViewer({ file, frame, commands }: HtmlViewerProps) {
  const [box, setBox] = useState<HTMLElement | null>(null);
  const { failure, snapshot } = useNativeFrame(box, frame);
  return (
    <div className={styles.viewer}>
      <figure ref={setBox} className={styles.box} aria-label={file.name}>
        {snapshot && <img src={snapshot} alt="" draggable={false} />}
      </figure>
      <p className={styles.note}>
        <span role={failure ? 'alert' : undefined}>{failure ?? t('files.page.network-off')}</span>
        {' · '}
        <Button kind="link" size="small" onClick={commands.browser}>
          {t('files.page.open')}
        </Button>
      </p>
    </div>
  );
}
