import type { DatabaseConnection } from '../../account/stores/encrypted-database.ts';

/** A database's version is the number of these that it has been through. Add to them, never change one. */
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

export function migrate(database: DatabaseConnection, steps: readonly string[]): void {
  const version = Number(database.pragma('user_version', { simple: true }));
  if (version > steps.length)
    throw new Error(`Dictation history is from a newer Noriva (schema ${version}).`);
  database.pragma('journal_mode = WAL');
  database.pragma('synchronous = NORMAL');
  for (const [index, step] of steps.entries()) {
    if (index < version) continue;
    database.transaction(() => {
      database.exec(step);
      database.pragma(`user_version = ${index + 1}`);
    })();
  }
}
