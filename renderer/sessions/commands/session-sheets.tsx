/*
 * Shows the one sheet that a session command needs before it goes on: a new name, a new tag, a
 * confirmation of deleting, or the form for a shared task. The kind of the sheet picks the
 * component, and the rest of the record holds the sessions it was opened for. Nothing is changed
 * here: the answer goes back through the callbacks together with those sessions or ids, and the
 * owner does the work and takes the sheet away on onClose.
 */
import { MAX_TITLE } from '../../../main/bridge/limits.ts';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { NameSheet, NewTagSheet } from '../../kit/layers/name-sheet.tsx';
import { t } from '../../kit/translator.ts';
import { ShareTaskSheet } from '../../todos/sharing/share-task-sheet.tsx';

/** What a command asks before it does anything. */
export type SessionSheet =
  | { kind: 'rename'; session: LibrarySession }
  | { kind: 'new-tag'; ids: readonly string[] }
  | { kind: 'delete'; ids: readonly string[]; endsMeeting: boolean }
  | { kind: 'share'; session: LibrarySession; summary: string };

/**
 * The callbacks get the sessions from the sheet itself, so a selection that changes while it is
 * open doesn't change what is renamed, tagged or deleted.
 */
interface SessionSheetsProps {
  sheet: SessionSheet;
  onClose: () => void;
  onRename: (session: LibrarySession, title: string) => void;
  onAddTag: (ids: readonly string[], tag: string) => void;
  onDelete: (ids: readonly string[]) => void;
}

export function SessionSheets({ sheet, onClose, onRename, onAddTag, onDelete }: SessionSheetsProps) {
  switch (sheet.kind) {
    case 'rename':
      return (
        <NameSheet
          title={t('session-actions.rename-title')}
          label={t('session-actions.name')}
          value={sheet.session.title}
          maxLength={MAX_TITLE}
          onSave={(title) => onRename(sheet.session, title)}
          onClose={onClose}
        />
      );
    case 'new-tag':
      return (
        <NewTagSheet
          what={
            sheet.ids.length === 1
              ? t('session-actions.this-session')
              : t('sessions.count', { count: sheet.ids.length })
          }
          onAdd={(tag) => onAddTag(sheet.ids, tag)}
          onClose={onClose}
        />
      );
    case 'delete':
      return (
        <ConfirmSheet
          {...(sheet.endsMeeting ? endingWords(sheet.ids.length) : deletingWords(sheet.ids.length))}
          onConfirm={() => {
            // Closing comes first, so the sheet doesn't stay open while the deletion runs; how
            // that went is told by a notice on the page.
            onClose();
            onDelete(sheet.ids);
          }}
          onCancel={onClose}
        />
      );
    case 'share': {
      const { id, title } = sheet.session;
      // The session's title is used twice: as the title of the task and as the name of its source.
      // The summary can be empty, as the command opens the sheet even when the session couldn't be
      // read.
      const source = { title, context: sheet.summary, sourceSessionId: id, sourceSessionTitle: title };
      return <ShareTaskSheet source={source} onClose={onClose} />;
    }
  }
}

/**
 * The count goes through a translation of its own first, and the finished words are then put into
 * the title.
 */
function deletingWords(count: number) {
  return {
    title: t('sessions.delete-title', { sessions: t('sessions.count', { count }) }),
    body: t('sessions.delete-body', { count }),
    confirm: t('sessions.delete-count', { count }),
  };
}

/** What the sheet says when one of the sessions is the meeting that is being noted just now. */
function endingWords(count: number) {
  // A single session is the meeting itself, so its words need no number. With more, the count
  // covers the meeting and the other sessions together.
  if (count === 1) {
    return {
      title: t('sessions.delete-meeting-title'),
      body: t('sessions.delete-meeting-body'),
      confirm: t('sessions.delete-meeting-confirm'),
    };
  }
  return {
    title: t('sessions.delete-meeting-many-title', { count }),
    body: t('sessions.delete-meeting-many-body'),
    confirm: t('sessions.delete-meeting-many-confirm', { count }),
  };
}
