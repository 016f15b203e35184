/** What a past dictation is called, and what its list and its menu make of it. */
import type { DictationHistoryRow } from '../../main/dictation/dictation-history.ts';
import type { MenuEntry } from '../../main/shell/windows/window-records.ts';
import { weekdayMonthDay } from '../kit/formats/date-fields.ts';
import { formatDayLabel, formatTime } from '../kit/formats/time.ts';
import { t } from '../kit/translator.ts';

type Row = DictationHistoryRow;

/** A dictation in which nothing was said, or that was broken off, is no row. */
export function isListed({ status }: Pick<Row, 'status'>): boolean {
  return status !== 'empty' && status !== 'cancelled';
}

export type RowKind = 'text' | 'failed' | 'incomplete' | 'offline';

export function rowKind({ status }: Pick<Row, 'status'>): RowKind {
  if (status === 'failed' || status === 'incomplete') return status;
  return status === 'saved' ? 'offline' : 'text';
}

/** The clean-up changed what was said. */
export function isCleaned({ text, raw }: Pick<Row, 'text' | 'raw'>): boolean {
  return text !== '' && text !== raw;
}

const timeOf = (instant: number) => new Date(instant).toISOString();

export function rowTime({ startedAt }: Pick<Row, 'startedAt'>): string {
  return formatTime(timeOf(startedAt));
}

export function detailTitle(row: Pick<Row, 'startedAt'>, today: Date): string {
  return `${formatDayLabel(timeOf(row.startedAt), today)} · ${rowTime(row)}`;
}

export function factTime(row: Pick<Row, 'startedAt'>): string {
  return t('todos.day-at', { day: weekdayMonthDay(row.startedAt), time: rowTime(row) });
}

export function factLength({ durationMs, words }: Pick<Row, 'durationMs' | 'words'>): string {
  const all = Math.max(1, Math.round(durationMs / 1000));
  const [minutes, seconds] = [Math.floor(all / 60), all % 60];
  const length =
    minutes > 0
      ? t('time.minutes-seconds-short', { minutes, seconds })
      : t('time.seconds-short', { seconds });
  return words > 0 ? `${length} · ${t('dictation.detail.words', { count: words })}` : length;
}

export interface DayGroup {
  /** The same while rows come and go. */
  key: string;
  label: string;
  rows: Row[];
}

/** Runs of one day. The rows are in the order of their ends, so a day can come twice around midnight. */
export function groupByDay(rows: readonly Row[], now: Date): DayGroup[] {
  const groups: DayGroup[] = [];
  for (const row of rows) {
    const label = formatDayLabel(timeOf(row.startedAt), now);
    const last = groups.at(-1);
    if (last?.label === label) last.rows.push(row);
    else {
      const before = groups.filter((group) => group.label === label).length;
      groups.push({ key: `${label} ${before}`, label, rows: [row] });
    }
  }
  return groups;
}

export const ROW_ACTIONS = ['paste-again', 'copy', 'use-original', 'retry', 'delete'] as const;
export type RowAction = (typeof ROW_ACTIONS)[number];

export function rowMenu(row: Row): MenuEntry[] {
  const possible: Record<Exclude<RowAction, 'delete'>, boolean> = {
    'paste-again': row.text !== '',
    copy: row.text !== '',
    'use-original': isCleaned(row),
    retry: row.hasAudio,
  };
  const items = ROW_ACTIONS.filter((id) => id !== 'delete' && possible[id]).map((id) => ({
    id,
    label: t(`dictation.menu.${id}`),
  }));
  const remove = { id: 'delete', label: t('dictation.menu.delete') };
  return items.length > 0 ? [...items, { separator: true }, remove] : [remove];
}
