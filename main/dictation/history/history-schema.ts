/** Add to them, never change one: `migrate` counts those that a database has been through. */
export const MIGRATIONS: readonly string[] = [
  `CREATE TABLE history (
    id TEXT PRIMARY KEY,
    started_at INTEGER NOT NULL,
    ended_at INTEGER NOT NULL,
    source TEXT NOT NULL,
    "trigger" TEXT NOT NULL,
    app_bundle_id TEXT,
    app_name TEXT,
    raw TEXT NOT NULL,
    text TEXT NOT NULL,
    inserted INTEGER NOT NULL,
    status TEXT NOT NULL,
    cleanup TEXT NOT NULL,
    audio_path TEXT,
    duration_ms INTEGER NOT NULL,
    words INTEGER NOT NULL,
    timings TEXT NOT NULL
  );
  CREATE INDEX history_by_end ON history (ended_at DESC, id DESC);`,
  'CREATE TABLE used_days (day INTEGER PRIMARY KEY, first_at INTEGER NOT NULL);',
];
