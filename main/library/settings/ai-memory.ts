export const MEMORY_VIEWS = ['about', 'recent'] as const;
export type MemoryView = (typeof MEMORY_VIEWS)[number];

/** What the product AI remembers of the user. */
export interface MemoryPage {
  /** "ready" when it can be edited. */
  state: string;
  /** A save names the version it was made on; without one nothing can be saved. */
  versionId?: string;
  about: MemoryPart[];
  recent: MemoryPart[];
  /** From recent conversations, not yet part of `recent`. */
  updates: (MemoryPart & { key: string })[];
}

export interface MemoryPart {
  /** Markdown. */
  content: string;
  source?: MemorySource | null;
}

export interface MemorySource {
  kind: 'session' | 'file';
  id: string;
  title: string;
  observedAt?: string;
}

/** Replaces a whole view. */
export interface MemoryMutation {
  intent: 'save_view';
  baseVersionId: string;
  view: MemoryView;
  parts: SavedPart[];
}

/** A passage as it goes back; its source is the back end's own record. */
export interface SavedPart {
  content: string;
  source?: object | null;
}

/** `conflict`: the memory changed since the version that was edited. */
export type MemorySaved = { ok: true; page: MemoryPage } | { ok: false; conflict: boolean };

export const IMPORT_SOURCES = ['chatgpt', 'claude', 'gemini', 'other'] as const;
export type ImportSource = (typeof IMPORT_SOURCES)[number];

/** What another assistant wrote about the user. */
export interface ImportRequest {
  source: ImportSource;
  text: string;
}

export interface ImportLines {
  about: string[];
  instructions: string[];
  vocabulary: string[];
}

export interface ImportPreview extends ImportLines {
  skippedDuplicates: number;
  skippedOther: number;
}

/** What came of it, also when it ended early. */
export interface ImportAddResult {
  about: boolean;
  instructions: boolean;
  /** The rules that no longer fitted. */
  skippedInstructions: string[];
  terms: string[];
  skipped: number;
  failure?: 'changed' | 'unavailable';
}

/** Forgetting goes page by page; the cursor says where to go on. */
export interface ForgetProgress {
  page?: MemoryPage;
  done: boolean;
  cursor: string | null;
  unattributed: number;
  failure?: 'unavailable';
}
