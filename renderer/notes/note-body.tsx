import { useContext, useMemo, useState } from 'react';
import { CoreResultVisible } from '../conversation/reply-tools/measuring/measured-result.tsx';
import { type LinkDefinitions, referencesOf } from '../kit/notes/code-lines.ts';
import { stripLevelMarkers } from '../kit/notes/note-levels.ts';
import { splitYourNotes } from '../kit/notes/own-notes.ts';
import type { CoreResult } from './core-result.ts';
import { NotePieces } from './note-pieces.tsx';
import styles from './notes.module.css';
import { OwnNotes } from './own/own-notes.tsx';
import { UpdateLine } from './own/update-line.tsx';
import { YourNotesContext } from './your-notes-context.ts';

interface NoteBodyProps {
  text: string;
  result?: CoreResult;
}

/** Notes as they are read, with the user's own words among them. */
export function NoteBody({ text, result }: NoteBodyProps) {
  const actions = useContext(YourNotesContext);
  const [editing, setEditing] = useState(false);
  const note = useMemo(() => {
    const { before, own, after } = splitYourNotes(text);
    return {
      before: stripLevelMarkers(before),
      own: own && stripLevelMarkers(own),
      after: stripLevelMarkers(after),
      // A link in one piece may lead to an address that stands in another.
      references: referencesOf(stripLevelMarkers(text)),
    };
  }, [text]);
  const { before, own, after, references } = note;
  const hasMore = after.trim() !== '';

  return (
    <div className={styles.body} data-editing={editing || undefined}>
      <Part text={before} references={references} result={result} />
      {own && <OwnNotes {...{ text: own, references, actions, editing }} onEditing={setEditing} />}
      {own && actions?.changed && hasMore && <UpdateLine onUpdate={actions.update} />}
      <Part text={after} references={references} result={result} />
    </div>
  );
}

interface PartProps {
  text: string;
  references: LinkDefinitions;
  result?: CoreResult;
}

function Part({ text, references, result }: PartProps) {
  return (
    <CoreResultVisible
      resultId={result?.id}
      resultVersion={result?.version}
      resultKind="summary"
      nonempty={text.trim() !== ''}
    >
      {(ref) => (
        <div ref={ref} className={styles.part}>
          <NotePieces text={text} references={references} />
        </div>
      )}
    </CoreResultVisible>
  );
}
