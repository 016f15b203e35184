/**
 * The lines of live meetings on this computer, encrypted. A meeting's whole list is handed in at each change, and only
 * the rows that differ are written. A seal says that the list is complete.
 */
import { type DatabaseConnection, migrate, openEncrypted } from '../../account/stores/encrypted-database.ts';
import type { SessionLine } from '../session/live-view.ts';

/**
 * The index on position must not be unique: when b is dropped from a, b, c, the row of c is
 * written at position 1 before the row of b, also at 1, is removed.
 */
const MIGRATIONS: readonly string[] = [
  `CREATE TABLE lines (
     meeting_id TEXT NOT NULL,
     id TEXT NOT NULL,
     position INTEGER NOT NULL,
     json TEXT NOT NULL,
     PRIMARY KEY (meeting_id, id)
   ) WITHOUT ROWID;
   CREATE INDEX lines_in_order ON lines (meeting_id, position);
   CREATE TABLE seals (meeting_id TEXT PRIMARY KEY) WITHOUT ROWID;`,
];

export interface MeetingLinesStore {
  /** Breaks the seal when anything changed. */
  save: (meetingId: string, lines: readonly SessionLine[]) => void;
  /**
   * Saves the list as well, so no save has to come first, and an empty list can be sealed too.
   */
  seal: (meetingId: string, lines: readonly SessionLine[]) => void;
  sealed: (meetingId: string) => boolean;
  /** Oldest first, as all lists here. */
  newest: (meetingId: string, max: number) => { lines: SessionLine[]; total: number };
  all: (meetingId: string) => SessionLine[];
  forget: (meetingId: string) => void;
  keepOnly: (meetingIds: ReadonlySet<string>) => void;
  close: () => void;
}

interface Row {
  id: string;
  position: number;
  json: string;
}

/** A meeting's rows as they are stored, and the list that they were last made from. */
interface Stored {
  /**
   * Mirrors the table by line id, so that a save needs no read after the meeting's first.
   */
  rows: Map<string, Row>;
  lines: readonly SessionLine[];
}

export function openMeetingLines(path: string, key: Buffer): MeetingLinesStore {
  return openEncrypted(path, key, createMeetingLines);
}

export function createMeetingLines(database: DatabaseConnection, steps = MIGRATIONS): MeetingLinesStore {
  migrate(database, steps, 'The meeting lines are');
  // Comes after the migration, because SQLite can't prepare statements for tables that don't exist
  // yet.
  const sql = prepare(database);
  const known = new Map<string, Stored>();

  // Reads the rows from the database at a meeting's first use only. The list starts out empty, so
  // the first save after a restart compares every line by its JSON.
  function storedOf(meetingId: string): Stored {
    const stored = known.get(meetingId) ?? {
      rows: new Map(sql.rows.all(meetingId).map((row) => [row.id, row])),
      lines: [],
    };
    known.set(meetingId, stored);
    return stored;
  }

  // Writes the difference between the stored rows and the list, and sets or breaks the seal in the
  // same transaction, so a seal can't outlive a change to the lines it stands for.
  function keep(meetingId: string, lines: readonly SessionLine[], mark: 'sealed' | 'open'): void {
    const stored = storedOf(meetingId);
    // The same array means the same content, so callers must hand in a new one for each change.
    // Sealing goes on regardless, since the seal itself may not be written yet.
    if (stored.lines === lines && mark === 'open') return;
    const { changed, gone } = difference(stored, lines);
    if (changed.length > 0 || gone.length > 0 || mark === 'sealed') {
      database.transaction(() => {
        for (const { id, position, json } of changed) sql.put.run(meetingId, id, position, json);
        for (const id of gone) sql.remove.run(meetingId, id);
        (mark === 'sealed' ? sql.seal : sql.unseal).run(meetingId);
      })();
    }
    // The memory follows only once the transaction went through. If that throws, the rows here
    // still match the database, and the next save finds the same difference again.
    for (const row of changed) stored.rows.set(row.id, row);
    for (const id of gone) stored.rows.delete(id);
    stored.lines = lines;
  }

  function forget(meetingId: string): void {
    database.transaction(() => {
      sql.removeAll.run(meetingId);
      sql.unseal.run(meetingId);
    })();
    // Without this, a later save of the same meeting would take the deleted rows for stored and
    // not write them.
    known.delete(meetingId);
  }

  const parsed = (json: string): SessionLine => JSON.parse(json);

  return {
    save: (meetingId, lines) => keep(meetingId, lines, 'open'),
    seal: (meetingId, lines) => keep(meetingId, lines, 'sealed'),
    sealed: (meetingId) => sql.sealed.get(meetingId) !== undefined,
    // The query takes the highest positions first, and the reversal restores the order: of a, b, c
    // with a max of 2 it reads c, b and returns b, c with a total of 3. A negative max becomes 0,
    // because SQLite reads a negative LIMIT as no limit.
    newest: (meetingId, max) => ({
      lines: sql.newest.all(meetingId, Math.max(0, max)).reverse().map(parsed),
      total: sql.count.get(meetingId) ?? 0,
    }),
    all: (meetingId) => sql.inOrder.all(meetingId).map(parsed),
    forget,
    keepOnly(meetingIds) {
      // The ids are all read before the first deletion, and include meetings that have a seal but
      // no lines.
      for (const meetingId of sql.meetings.all()) if (!meetingIds.has(meetingId)) forget(meetingId);
    },
    close: () => void database.close(),
  };
}

/**
 * Finds the rows to write and the ids to delete. It relies on each id occurring once in the list,
 * as it counts the stored lines that are still there.
 */
function difference({ rows, lines: before }: Stored, lines: readonly SessionLine[]) {
  const changed: Row[] = [];
  let kept = 0;
  for (const [position, line] of lines.entries()) {
    // Lines are never changed in place, so most are known without being serialised.
    if (line === before[position]) {
      kept++;
      continue;
    }
    const row = rows.get(line.id);
    const json = JSON.stringify(line);
    if (row) kept++;
    // A line that only moved is written again too, since its position is part of the row.
    if (row?.position !== position || row.json !== json) changed.push({ id: line.id, position, json });
  }
  // When every stored row was met again, none can be gone, and the usual case of an appended line
  // skips the search. With a, b, c stored and a, c handed in, 2 of 3 are kept, so b is looked for.
  if (kept === rows.size) return { changed, gone: [] };
  const ids = new Set(lines.map(({ id }) => id));
  return { changed, gone: [...rows.keys()].filter((id) => !ids.has(id)) };
}

function prepare(database: DatabaseConnection) {
  // Plucked statements return the bare first column instead of a row object, and get answers
  // undefined where no row matches.
  const column = <Value>(text: string) => database.prepare<unknown[], Value>(text).pluck();
  return {
    put: database.prepare(
      'INSERT OR REPLACE INTO lines (meeting_id, id, position, json) VALUES (?, ?, ?, ?)',
    ),
    remove: database.prepare('DELETE FROM lines WHERE meeting_id = ? AND id = ?'),
    removeAll: database.prepare('DELETE FROM lines WHERE meeting_id = ?'),
    rows: database.prepare<[string], Row>('SELECT id, position, json FROM lines WHERE meeting_id = ?'),
    newest: column<string>('SELECT json FROM lines WHERE meeting_id = ? ORDER BY position DESC LIMIT ?'),
    inOrder: column<string>('SELECT json FROM lines WHERE meeting_id = ? ORDER BY position'),
    count: column<number>('SELECT count(*) FROM lines WHERE meeting_id = ?'),
    seal: database.prepare('INSERT OR IGNORE INTO seals (meeting_id) VALUES (?)'),
    unseal: database.prepare('DELETE FROM seals WHERE meeting_id = ?'),
    sealed: column<string>('SELECT meeting_id FROM seals WHERE meeting_id = ?'),
    meetings: column<string>('SELECT meeting_id FROM lines UNION SELECT meeting_id FROM seals'),
  };
}
