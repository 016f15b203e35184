import { use } from 'react';
import { withoutOwnMarkers } from '../../kit/notes/own-notes.ts';
import { t } from '../../kit/translator.ts';
import { NoteBody } from '../../notes/note-body.tsx';
import { asMarkdown } from '../../notes/own/own-text.ts';
import { YourNotesContext } from '../../notes/your-notes-context.ts';
import styles from './session-notes.module.css';
import { fitSession } from './typed-notes.ts';

/** What the user typed during a meeting, as notes of their own. */
export function YourNotes({ text }: { text: string }) {
  const actions = use(YourNotesContext);
  // Notes that are too long to be saved are there to be read and copied.
  const isEditable = actions?.editable && fitSession(text);
  const title = t('sessions.your-notes');
  return (
    <section className={`${styles.note} ${styles.typed}`}>
      {!isEditable && (
        <header className={styles.head}>
          <h3>{title}</h3>
        </header>
      )}
      <NoteBody text={isEditable ? ownBlock(title, text) : asMarkdown(text)} />
    </section>
  );
}

/** The user's notes as the core writes them into a summary. A marker among the words would end the block too early. */
function ownBlock(title: string, text: string): string {
  return [
    '<!-- noriva:your-notes -->',
    `## ${title}`,
    '',
    withoutOwnMarkers(text).trim(),
    '',
    '<!-- /noriva:your-notes -->',
  ].join('\n');
}
