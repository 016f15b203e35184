/** What a chosen file is, or why it can't go along. */
export type FileCheck =
  | { ok: true; path: string; name: string; mime: string; bytes: number; thumb?: string }
  | { ok: false; name: string; reason: 'folder' | 'empty' | 'too_large' | 'unreadable' };

export interface UploadResult {
  name: string;
  ok: boolean;
  error?: string;
}

export interface SavedCount {
  saved: number;
  failed: number;
}

/** Where a prepared file can be read from. */
export interface PreparedFile {
  url: string;
  size: number;
}

export interface FileCapabilities {
  quickLook: boolean;
  share: boolean;
}
