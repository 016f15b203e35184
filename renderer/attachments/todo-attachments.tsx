import type { ReactNode } from 'react';
import { Button } from '../kit/controls/button.tsx';
import { Kbd } from '../kit/controls/kbd.tsx';
import { InlineError } from '../kit/feedback/inline-error.tsx';
import { shortcutLabel } from '../kit/formats/shortcut-label.ts';
import { Icon } from '../kit/icons/icon.tsx';
import { useExpiring } from '../kit/page/use-expiring.ts';
import { t } from '../kit/translator.ts';
import { FileOnItsWay } from './file-on-its-way.tsx';
import { type CopyNote, SavedFile } from './saved-file.tsx';
import styles from './todo-attachments.module.css';
import { discardUpload, dropUpload, type Upload } from './uploads.ts';
import type { TodoFiles } from './use-todo-files.ts';

const COPY_NOTE_MS = 3000;

/** What is attached, what is on its way, and the button to attach more. */
export function TodoAttachments({ files }: { files: TodoFiles }) {
  const { holder, sessionId, shown, uploads, enabled, removing, remove, notes } = files;
  const [copied, say] = useExpiring<CopyNote>(COPY_NOTE_MS);
  if (shown.length + uploads.length === 0 && !enabled && !removing) return null;

  /** What goes to a session is its file as soon as it is there, so it can't be called back on the way. */
  function removalOf({ id, status }: Upload) {
    if (sessionId === undefined) return () => dropUpload(holder, id);
    return status === 'failed' || status === 'offline' ? () => discardUpload(holder, id) : undefined;
  }

  return (
    <div className={styles.attachments}>
      {shown.length + uploads.length > 0 && (
        <ul
          className={styles.files}
          aria-label={t(sessionId === undefined ? 'files.attach.of-todo' : 'files.attach.of-session')}
        >
          {shown.map((file) => (
            <SavedFile
              key={file.id}
              file={file}
              ofSession={sessionId !== undefined}
              onRemove={() => remove(file)}
              onCopied={say}
            />
          ))}
          {uploads.map((upload) => (
            <FileOnItsWay key={upload.id} holder={holder} upload={upload} onRemove={removalOf(upload)} />
          ))}
        </ul>
      )}
      {uploads
        .filter(({ status }) => status === 'failed')
        .map(({ id, name }) => (
          <InlineError key={id}>{t('files.attach.upload-failed', { name })}</InlineError>
        ))}
      {[...new Set(notes)].map((note) => (
        <InlineError key={note}>{note}</InlineError>
      ))}
      {copied && (copied.failed ? <InlineError>{copied.text}</InlineError> : <Note>{copied.text}</Note>)}
      {uploads.some(({ status }) => status === 'offline') && <Note>{t('files.attach.waiting')}</Note>}
      <div className={styles.foot}>
        {enabled && <AttachButton files={files} />}
        {removing && (
          <Note>
            {t('files.attach.removed', { name: removing.name })}
            <Button kind="link" size="small" onClick={files.undo}>
              {t('speakers.undo')}
            </Button>
          </Note>
        )}
      </div>
    </div>
  );
}

function AttachButton({ files: { full, count, max, pick } }: { files: TodoFiles }) {
  return (
    <div className={styles.line}>
      <button type="button" className={styles.attach} disabled={full} onClick={() => pick().catch(() => {})}>
        <Icon name="paperclip" />
        {t('files.attach.button')}
        <Kbd>{shortcutLabel('⌘U')}</Kbd>
      </button>
      {full && <span>{t('files.attach.count', { count, max })}</span>}
    </div>
  );
}

function Note({ children }: { children: ReactNode }) {
  return (
    <p className={styles.line} role="status">
      {children}
    </p>
  );
}
