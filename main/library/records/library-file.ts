export interface LibraryFile {
  id: string;
  /** As shown; it may lack the ending that the stored name has. */
  name: string;
  storedName?: string;
  mimeType?: string;
  size?: number;
  sessionId?: string;
  /** For a file that was added to a session. */
  sessionTitle?: string;
  updatedAt?: string;
  tags?: string[];
}

export interface LibraryFileContent {
  file: LibraryFile;
  text?: string;
  /** The text is the beginning of a longer file. */
  truncated: boolean;
  omittedReason?: 'unsupported_mime_type' | 'content_unavailable';
}

export type RenameFileOutcome = 'renamed' | 'invalid-name' | 'conflict';

export interface DeletedCount {
  deleted: number;
  failed: number;
}
