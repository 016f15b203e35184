import type { LibraryFile } from '../../main/library/records/library-file.ts';
import type { AskItem } from '../kit/detail-head/ask-pane.ts';
import type { RecipientPick } from '../kit/threads/recipients.ts';

/** What the window does for whoever shows a file. */
export interface FileOpeners {
  onOpenSession: (sessionId: string) => void;
  onAsk: (item: AskItem) => void;
  onSendTo: (items: AskItem[], pick: RecipientPick) => void;
}

/** A file as something that can be asked about and sent. */
export function fileTarget({ id, name, storedName, mimeType, size }: LibraryFile): AskItem {
  return { kind: 'file', id, title: name, file: { storedName, mimeType, size } };
}
