import { memo, useMemo, useState } from 'react';
import type { ChangedFile } from '../../../main/conversation/steps/edited-files.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { language, t } from '../../kit/translator.ts';
import { MarkdownText } from '../../notes/markdown-text.tsx';
import { FileName } from '../file-row.tsx';
import styles from './file-diff.module.css';
import { Hunk } from './hunk.tsx';
import { shownFile } from './shown-file.ts';

export const FileDiff = memo(function FileDiff({
  sessionId,
  file,
}: {
  sessionId: string;
  file: ChangedFile;
}) {
  const { agents } = useApi();
  const [failure, setFailure] = useState<string>();
  const shown = useMemo(() => shownFile(file), [file]);

  function open() {
    setFailure(undefined);
    agents
      .openChange(sessionId, file.path)
      .catch((error) => setFailure(failureText(error, t('agent.changes-pane.open-failed'))));
  }

  const openButton = (
    <Button size="small" kind={shown.as === 'too-big' ? 'primary' : 'secondary'} onClick={open}>
      {t('agent.changes-pane.open')}
    </Button>
  );
  const scrolled = { 'aria-label': file.path, tabIndex: 0, 'data-code-scroll': true };

  return (
    <div className={styles.file}>
      <div className={styles.bar}>
        <FileName path={file.path} />
        {shown.as !== 'too-big' && openButton}
        {failure && <InlineError>{failure}</InlineError>}
      </div>
      {shown.as === 'too-big' && (
        <div className={styles.tooBig}>
          <strong>{t('agent.changes-pane.too-big')}</strong>
          <p>
            {t('agent.changes-pane.too-big-body', {
              lines: (file.added + file.removed).toLocaleString(language),
            })}
          </p>
          {openButton}
        </div>
      )}
      {shown.as === 'document' && (
        <section {...scrolled} className={styles.document}>
          <MarkdownText markdown text={shown.text} />
        </section>
      )}
      {shown.as === 'diff' && (
        <section {...scrolled} className={styles.code}>
          {shown.hunks.map((hunk, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: later hunks only join at the end
            <Hunk key={place} hunk={hunk} />
          ))}
        </section>
      )}
    </div>
  );
});
