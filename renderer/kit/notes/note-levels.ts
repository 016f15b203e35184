/**
 * A summary holds its brief, its standard and its detailed text at once: lines such as "<!--v:sf-->" say at which
 * levels the section below them shows.
 */
import { t } from '../translator.ts';
import { withoutOwnMarkers } from './own-notes.ts';

export const NOTE_LEVELS = ['brief', 'standard', 'full'] as const;
export type NoteLevel = (typeof NOTE_LEVELS)[number];

export const DEFAULT_NOTE_LEVEL: NoteLevel = 'standard';

export const LEVEL_LETTER: Readonly<Record<NoteLevel, string>> = { brief: 'b', standard: 's', full: 'f' };

export const NOTE_LEVEL_LABEL: Readonly<Record<NoteLevel, string>> = {
  brief: t('notes.level.brief'),
  standard: t('notes.level.standard'),
  full: t('notes.level.full'),
};

const MARKER_LINE = /^<!--v:([bsf]+)-->[ \t]*$/;

export function isNoteLevel(value: unknown): value is NoteLevel {
  return NOTE_LEVELS.some((level) => level === value);
}

interface Marker {
  start: number;
  /** Where its line feed stands, and where the next line begins. */
  contentEnd: number;
  removeEnd: number;
  levels: string;
}

export function markers(note: string): Marker[] {
  const found: Marker[] = [];
  if (!note.includes('<!--v:')) return found;
  let fence: Fence | undefined;
  for (let start = 0; start < note.length; ) {
    const lineFeed = note.indexOf('\n', start);
    const contentEnd = lineFeed < 0 ? note.length : lineFeed;
    const removeEnd = lineFeed < 0 ? note.length : lineFeed + 1;
    const line = note.slice(start, contentEnd).replace(/\r$/, '');
    const levels = fence ? undefined : MARKER_LINE.exec(line)?.[1];
    if (levels) found.push({ start, contentEnd, removeEnd, levels });
    fence = fenceAfter(line, fence);
    start = removeEnd;
  }
  return found;
}

/** The backticks or tildes that code stands between. */
type Fence = string;

function fenceAfter(line: string, open: Fence | undefined): Fence | undefined {
  const [start = '', run] = /^ {0,3}(`{3,}|~{3,})/.exec(line) ?? [];
  if (!run) return open;
  const rest = line.slice(start.length);
  if (!open) return run.startsWith('`') && rest.includes('`') ? undefined : run;
  return run.startsWith(open) && rest.trim() === '' ? undefined : open;
}

export function stripLevelMarkers(text: string): string {
  const found = markers(text);
  if (found.length === 0) return withoutOwnMarkers(text);
  const ends = [0, ...found.map(({ removeEnd }) => removeEnd)];
  return withoutOwnMarkers(ends.map((end, at) => text.slice(end, found[at]?.start)).join(''));
}

export interface LeveledNote {
  /** What stands above the first marker shows at every level. */
  preamble: string;
  sections: { levels: string; body: string }[];
}

export function parseLeveledNote(note: string): LeveledNote {
  const found = markers(note);
  return {
    preamble: note.slice(0, found[0]?.start),
    sections: found.map(({ levels, contentEnd }, at) => ({
      levels,
      body: note.slice(contentEnd, found[at + 1]?.start),
    })),
  };
}

export function noteAtLevel({ preamble, sections }: LeveledNote, level: NoteLevel): string {
  const shown = sections.filter(({ levels }) => levels.includes(LEVEL_LETTER[level]));
  return [preamble, ...shown.map(({ body }) => body)]
    .map((text) => text.trim())
    .filter(Boolean)
    .join('\n\n');
}

/** The levels worth a choice: those that read differently. None where there is nothing to choose. */
export function availableNoteLevels(note: LeveledNote): NoteLevel[] {
  const levelByText = new Map<string, NoteLevel>();
  for (const level of note.sections.length > 0 ? NOTE_LEVELS : []) {
    const text = noteAtLevel(note, level);
    if (!levelByText.has(text)) levelByText.set(text, level);
  }
  return levelByText.size > 1 ? [...levelByText.values()] : [];
}

/** The wanted level, or the nearest one below it that the note has. */
export function resolveNoteLevel(available: readonly NoteLevel[], wanted: NoteLevel): NoteLevel {
  const most = NOTE_LEVELS.indexOf(wanted);
  const below = available.filter((level) => NOTE_LEVELS.indexOf(level) <= most);
  return below.at(-1) ?? available[0] ?? DEFAULT_NOTE_LEVEL;
}

/** A summary as it is read at a level, for texts that leave the page. */
export function summaryAsShown(note: string, wanted: NoteLevel): string {
  const parsed = parseLeveledNote(note);
  const available = availableNoteLevels(parsed);
  const text = available.length > 0 ? noteAtLevel(parsed, resolveNoteLevel(available, wanted)) : note;
  return stripLevelMarkers(text);
}
