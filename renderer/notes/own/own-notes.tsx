import type { LinkDefinitions } from '../../kit/notes/code-lines.ts';
import { NotePieces } from '../note-pieces.tsx';
import type { YourNotesActions } from '../your-notes-context.ts';
import { EditableNotes } from './editable-notes.tsx';
import { asMarkdown } from './own-text.ts';

interface OwnNotesProps {
  text: string;
  references: LinkDefinitions;
  actions?: YourNotesActions;
  editing: boolean;
  onEditing: (editing: boolean) => void;
}

/** The user's own words in the notes of a session. */
export function OwnNotes({ actions, ...notes }: OwnNotesProps) {
  if (actions?.editable) return <EditableNotes key={actions.sessionId} actions={actions} {...notes} />;
  return <NotePieces text={asMarkdown(notes.text)} references={notes.references} />;
}
