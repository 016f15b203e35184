import { useId } from 'react';
import { TodoAttachments } from '../../attachments/todo-attachments.tsx';
import type { TodoFiles } from '../../attachments/use-todo-files.ts';
import { t } from '../../kit/translator.ts';
import styles from './session-attachments.module.css';

/** A session's own files, beside its notes. */
export function SessionAttachments({ files }: { files: TodoFiles }) {
  const heading = useId();
  const hasFiles = files.shown.length + files.uploads.length > 0;
  if (!hasFiles && !files.enabled && !files.removing) return null;
  return (
    <section className={styles.attachments} aria-labelledby={hasFiles ? heading : undefined}>
      {hasFiles && <h3 id={heading}>{t('sessions.attachments.title')}</h3>}
      <TodoAttachments files={files} />
    </section>
  );
}
