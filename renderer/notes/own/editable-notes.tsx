import { useEffect, useRef, useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import type { LinkDefinitions } from '../../kit/notes/code-lines.ts';
import { t } from '../../kit/translator.ts';
import { NotePieces } from '../note-pieces.tsx';
import type { YourNotesActions } from '../your-notes-context.ts';
import styles from './own-notes.module.css';
import { OwnNotesEditor } from './own-notes-editor.tsx';
import { asMarkdown, ownTextOf } from './own-text.ts';
import { dropOwnNotes, isSaid, saveOwnNotes, useUnsavedOwnNotes } from './unsaved-own-notes.ts';

interface EditableNotesProps {
  /** The whole block, with its heading. */
  text: string;
  references: LinkDefinitions;
  actions: YourNotesActions;
  editing: boolean;
  onEditing: (editing: boolean) => void;
}

/** The own words with a way to change them. What couldn't be saved stays, to be read, changed and saved again. */
export function EditableNotes({ text: block, references, actions, editing, onEditing }: EditableNotesProps) {
  const { sessionId } = actions;
  const { heading, text: saved } = ownTextOf(block);
  const unsaved = useUnsavedOwnNotes(sessionId);
  const isOver = unsaved !== undefined && isSaid(unsaved, saved);
  useEffect(() => {
    if (isOver) dropOwnNotes(sessionId);
  }, [isOver, sessionId]);
  const shown = unsaved && !isOver ? unsaved.text : saved;
  const hasFailed = unsaved !== undefined && !isOver && (!unsaved.state || unsaved.state === 'refused');

  const save = (text: string) =>
    saveOwnNotes(sessionId, { text, over: saved }, () =>
      actions.save(text).then(
        () => true,
        () => false,
      ),
    );

  /** What the field began with: the notes may be read again, with other words, while it is open. */
  const [opened, setOpened] = useState(shown);

  function edit() {
    setOpened(shown);
    onEditing(true);
  }

  const box = useRef<HTMLElement>(null);
  /** The field was left by a key, and not for something else. */
  const [isBack, setBack] = useState(false);

  function close(text?: string) {
    setBack(box.current?.contains(document.activeElement) ?? false);
    onEditing(false);
    if (text !== undefined && (text !== opened || hasFailed)) save(text);
  }

  const title = <NotePieces text={heading} references={references} />;
  return (
    <section ref={box} className={styles.own} aria-label={t('sessions.your-notes')}>
      {editing ? (
        <OwnNotesEditor heading={title} text={opened} onClose={close} />
      ) : (
        <>
          <div className={styles.head}>
            {title}
            <Button kind="quiet" size="small" autoFocus={isBack} onClick={edit}>
              <Icon name="pen" />
              {t('common.edit')}
            </Button>
          </div>
          <div className={styles.text}>
            <NotePieces text={asMarkdown(shown)} references={references} />
          </div>
          {hasFailed && (
            <div className={styles.failed}>
              <InlineError>{t('people.save-failed')}</InlineError>
              <Button kind="link" size="small" onClick={() => save(shown)}>
                {t('common.try-again')}
              </Button>
            </div>
          )}
        </>
      )}
    </section>
  );
}
