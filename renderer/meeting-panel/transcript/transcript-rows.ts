/** The lines as they are drawn: in runs under their speaker, broken by pauses and by the start of what was missed. */
import type { LivePanelLine } from '../../../main/live/live-meeting.ts';
import type { ReaderView } from './reader.ts';

export type Row = { key: string } & (
  | { kind: 'head'; speaker: string; startAt: number | undefined }
  | { kind: 'line'; line: LivePanelLine; isAnchor: boolean }
  | { kind: 'pause'; seconds: number }
  | { kind: 'missed'; since: number }
);

export function transcriptRows(
  lines: readonly LivePanelLine[],
  { pauses, missed }: Pick<ReaderView, 'pauses' | 'missed'>,
): Row[] {
  const pausesAfter = (lineId: string | undefined): Row[] =>
    pauses
      .filter(({ afterLineId }) => afterLineId === lineId)
      .map(({ seconds }) => ({ kind: 'pause', key: `pause:${lineId}:${seconds}`, seconds }));
  // Only the newest lines are here: the first missed one may be long gone.
  const anchor = missed && (lines.find(({ id }) => id === missed.missedFrom) ?? lines[0]);
  const rows = pausesAfter(undefined);
  let speaking: string | undefined;
  let lastFinal: string | undefined;

  for (const line of lines) {
    const { id, speaker, startAt, partial } = line;
    const isAnchor = line === anchor;
    if (isAnchor || rows.at(-1)?.kind === 'pause') speaking = undefined;
    if (isAnchor && missed?.span) rows.push({ kind: 'missed', key: 'missed', since: missed.span.first });
    if (partial) {
      // After each final line the grey one is a new row, which has no height to keep.
      rows.push({ kind: 'line', key: `line:${id}:${lastFinal}`, line, isAnchor });
      continue;
    }
    if (speaker && speaker !== speaking) {
      rows.push({ kind: 'head', key: `name:${id}`, speaker, startAt });
      speaking = speaker;
    }
    rows.push({ kind: 'line', key: `line:${id}`, line, isAnchor }, ...pausesAfter(id));
    lastFinal = id;
  }
  return rows;
}

/** Gives each speaker one of three shades, in the order in which they are first asked for. */
export function createSpeakerShades(): (speaker: string) => number {
  const shades = new Map<string, number>();
  return (speaker) => {
    const shade = shades.get(speaker) ?? (shades.size % 3) + 1;
    shades.set(speaker, shade);
    return shade;
  };
}

export function speakerLetters(speaker: string, label: string): string {
  const [, number] = /^Speaker (\d+)$/.exec(speaker) ?? [];
  if (number) return `S${number}`;
  const words = label.split(/\s+/).filter(Boolean).slice(0, 2);
  const initials = words.map(([first]) => first).join('');
  return initials.toUpperCase() || 'S';
}
