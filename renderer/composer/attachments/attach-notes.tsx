import { MAX_AGENT_FILES } from '../../../main/bridge/limits.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import type { FileTaker } from './attach-controller.ts';
import styles from './attach-notes.module.css';

/** Says that no more files fit, and which were not added. */
export function AttachNotes({
  attach: { full, count, max = MAX_AGENT_FILES, notes },
}: {
  attach: FileTaker;
}) {
  return (
    <>
      {full && <p className={styles.count}>{t('files.attach.count', { count, max })}</p>}
      {[...new Set(notes)].map((note) => (
        <InlineError key={note}>{note}</InlineError>
      ))}
    </>
  );
}
