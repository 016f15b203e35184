/** The to-dos, recordings and files of the library, as the plus menu offers them. */
import { dotted } from '../../../main/base/values/text.ts';
import type { ReferenceKind } from '../../../main/conversation/message/item-reference.ts';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { fileKindOf, KIND_ICON } from '../../kit/files/file-kind.ts';
import { formatDuration } from '../../kit/formats/time.ts';
import type { PictureName } from '../../kit/icons/icons.ts';

export interface PlusEntry {
  item: AskItem;
  icon: PictureName;
  /** ISO time, by which it is listed under a day. */
  time?: string;
  durationMillis?: number;
}

export type PlusEntries = Readonly<Record<ReferenceKind, readonly PlusEntry[]>>;

export function plusEntries(
  todos: readonly Pick<LibraryTodo, 'id' | 'title' | 'createdAt'>[] = [],
  sessions: readonly LibrarySession[] = [],
  files: readonly LibraryFile[] = [],
): PlusEntries {
  return {
    todo: todos.map(({ id, title, createdAt }) => ({
      item: { kind: 'todo', id, title },
      icon: 'todos',
      time: createdAt,
    })),
    // A recording that is still going up has no session that a message could name.
    session: sessions
      .filter(({ id }) => !id.startsWith('upload:'))
      .map(({ id, title, createdAt, durationMillis }) => ({
        item: { kind: 'session', id, title },
        icon: 'sessions',
        time: createdAt,
        durationMillis,
      })),
    file: files.map((file) => {
      const { id, name, storedName, mimeType, size, updatedAt } = file;
      return {
        item: { kind: 'file', id, title: name, file: { storedName, mimeType, size } },
        icon: KIND_ICON[fileKindOf(file)],
        time: updatedAt,
      };
    }),
  };
}

export function metaOf({ item, time, durationMillis }: PlusEntry, format: (time?: string) => string): string {
  if (item.kind === 'todo') return '';
  return dotted(format(time), durationMillis && formatDuration(durationMillis));
}
