/** How the user arranged the conversations of the sidebar. Places are numbers that pages choose. */
import { isRecord, present } from '../../base/values/stored-values.ts';

export interface ThreadOrder {
  sections: ThreadSection[];
  rows: { readonly [threadId: string]: ThreadRow };
}

export interface ThreadSection {
  id: string;
  name: string;
  place: number;
}

export interface ThreadRow {
  place?: number;
  section?: string;
}

export const EMPTY_THREAD_ORDER: ThreadOrder = { sections: [], rows: {} };

export const SECTION_NAME_MAX = 100;

/** Nothing tells here which threads are gone: the ones that were moved the longest ago lose their places. */
const MOST_ROWS = 5000;

export type ThreadOrderChange =
  | {
      kind: 'move';
      ids: string[];
      /** None takes the threads out of any section. */
      section: string | null;
      pinned?: true;
      /** For a single thread. */
      place?: number;
    }
  | { kind: 'create'; id: string; name: string; place: number; ids: string[] }
  | { kind: 'rename'; id: string; name: string }
  | { kind: 'delete'; id: string };

export function applyThreadOrder(order: ThreadOrder, change: ThreadOrderChange): ThreadOrder {
  const { sections, rows } = order;
  switch (change.kind) {
    case 'move': {
      // Another window may have deleted the section meanwhile.
      const section = sections.find(({ id }) => id === change.section)?.id;
      const row = present<ThreadRow>({ place: change.place, section });
      return { sections, rows: withRows(rows, change.ids, row) };
    }
    case 'create': {
      const { id, name, place, ids } = change;
      if (sections.some((section) => section.id === id)) return order;
      return { sections: [...sections, { id, name, place }], rows: withRows(rows, ids, { section: id }) };
    }
    case 'rename': {
      const { id, name } = change;
      return { sections: sections.map((each) => (each.id === id ? { ...each, name } : each)), rows };
    }
    case 'delete':
      return {
        sections: sections.filter(({ id }) => id !== change.id),
        rows: withoutSection(rows, change.id),
      };
  }
}

type Rows = ThreadOrder['rows'];

function withRows(rows: Rows, ids: readonly string[], row: ThreadRow): Rows {
  const moved = Object.fromEntries(ids.map((id) => [id, row]));
  const others = Object.entries(rows).filter(([id]) => !Object.hasOwn(moved, id));
  return saying(Object.fromEntries([...others, ...Object.entries(moved)].slice(-MOST_ROWS)));
}

/** The order without a section. Its threads keep their places among those that are in none. */
function withoutSection(rows: Rows, sectionId: string): Rows {
  const left = Object.entries(rows).map(([id, row]) => {
    const { section, ...place } = row;
    return [id, section === sectionId ? place : row];
  });
  return saying(Object.fromEntries(left));
}

/** A thread about which a row says nothing stands where it does without one. */
function saying(rows: Rows): Rows {
  return Object.fromEntries(Object.entries(rows).filter(([, row]) => Object.keys(row).length > 0));
}

export function isThreadOrder(value: unknown): value is ThreadOrder {
  if (!isRecord(value) || !Array.isArray(value.sections) || !isRecord(value.rows)) return false;
  return value.sections.every(isSection) && Object.values(value.rows).every(isRow);
}

function isSection(value: unknown): value is ThreadSection {
  if (!isRecord(value)) return false;
  const { id, name, place } = value;
  return typeof id === 'string' && typeof name === 'string' && Number.isFinite(place);
}

function isRow(value: unknown): value is ThreadRow {
  if (!isRecord(value)) return false;
  const { place, section } = value;
  return (
    (place === undefined || Number.isFinite(place)) && (section === undefined || typeof section === 'string')
  );
}
