import type { ReactNode } from 'react';
import type { SessionNote } from '../../../main/library/records/session-detail.ts';
import { aroundOwnNotes } from '../../kit/notes/own-notes.ts';
import type { SessionNames } from '../../kit/sessions/session-names.ts';
import { FileText } from '../../notes/file-text.tsx';
import { NoteBody } from '../../notes/note-body.tsx';
import { NoteTools } from '../../notes/note-tools.tsx';
import { SummaryNote } from '../../notes/summary-note.tsx';
import { NoNotes } from '../consent/no-notes.tsx';
import styles from './session-notes.module.css';
import { holdTyped } from './typed-notes.ts';
import { YourNotes } from './your-notes.tsx';

interface SessionNotesProps {
  notes: readonly SessionNote[];
  /** The session's own summary, for when there is no note. */
  fallbackSummary?: string;
  names: SessionNames;
  /** What the user typed during the meeting. */
  typed?: string;
  /** Stand at the end of the first note's toolbar. */
  tools?: ReactNode;
}

/** A session's notes, the summary first. What the user typed stands above them, unless they hold it already. */
export function SessionNotes({ notes, fallbackSummary, names, typed, tools }: SessionNotesProps) {
  if (typed?.trim() && !holdTyped(notes, typed)) {
    return (
      <>
        <NoteTools tools={tools} />
        <YourNotes text={typed} />
        <SessionNotes notes={notes} fallbackSummary={fallbackSummary} names={names} />
      </>
    );
  }
  if (notes.length === 0) {
    if (fallbackSummary) return <SummaryNote text={names.text(fallbackSummary)} tools={tools} />;
    return <NoNotes />;
  }
  const summary = notes.find(({ isSummary }) => isSummary);
  const isNamed = notes.length > 1;
  const ordered = summary ? [summary, ...notes.filter((note) => note !== summary)] : notes;
  return (
    <>
      {!summary && <NoteTools tools={tools} />}
      {ordered.map((note) => (
        <section key={note.id} className={styles.note}>
          {isNamed && (
            <header className={styles.head}>
              <h3>{note.name}</h3>
              {note === summary && tools}
            </header>
          )}
          <NoteContent
            note={note}
            isSummary={note === summary}
            names={names}
            tools={note === summary && !isNamed && tools}
          />
        </section>
      ))}
    </>
  );
}

interface NoteContentProps {
  note: SessionNote;
  isSummary: boolean;
  names: SessionNames;
  tools: ReactNode;
}

function NoteContent({ note, isSummary, names, tools }: NoteContentProps) {
  const { id, text, resultVersion } = note;
  if (text === undefined) return <FileText fileId={id} summary={isSummary} tools={tools} />;
  // The user edits their own words there, and saves what they read.
  const named = aroundOwnNotes(text, names.text);
  if (!isSummary) return <NoteBody text={named} />;
  const result = resultVersion === undefined ? undefined : { id, version: resultVersion };
  return <SummaryNote text={named} tools={tools} result={result} />;
}
