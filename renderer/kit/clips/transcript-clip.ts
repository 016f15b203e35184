import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { SessionDetail } from '../../../main/library/records/session-detail.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { formatTime } from '../formats/time.ts';
import { escapeHtml } from '../markdown/markup.ts';
import { allTurns } from '../sessions/all-turns.ts';
import { authorOf, keyOf, type SessionNames } from '../sessions/session-names.ts';
import { sessionWhen } from '../sessions/session-when.ts';
import { ownerName } from '../sessions/use-session-names.ts';
import { t } from '../translator.ts';
import type { Clip } from './clip.ts';
import { escapedLines } from './clip-text.ts';

interface TranscriptHeader {
  title: string;
  when: string;
  /** Whose lines these are, where they are one speaker's. */
  only?: string;
}

interface ClipLine {
  who: string;
  when: string;
  text: string;
}

export function transcriptClip({ title, when, only }: TranscriptHeader, lines: readonly ClipLine[]): Clip {
  if (lines.length === 0) return { text: '', html: '' };
  const speaker = only === undefined ? '' : `, ${t('sessions.clip.only', { name: only })}`;
  const heading = `${title} · ${t('sessions.tabs.transcript')}${speaker}`;
  const blocks = lines.map((line) => `${line.who} · ${line.when}\n${line.text}`);
  const paragraphs = lines.map(
    (line) =>
      `<p><strong>${escapeHtml(line.who)}</strong> · ${escapeHtml(line.when)}<br>${escapedLines(line.text)}</p>`,
  );
  return {
    text: [[heading, when].filter(Boolean).join('\n'), ...blocks].join('\n\n'),
    html: [
      `<h2>${escapeHtml(heading)}</h2>`,
      ...(when ? [`<p>${escapeHtml(when)}</p>`] : []),
      ...paragraphs,
    ].join('\n'),
  };
}

/** A whole transcript, or what one speaker said under any of the numbers that were given to that person. */
export async function transcriptClipOf(
  api: BridgeObject,
  detail: Pick<SessionDetail, 'session' | 'transcript'>,
  names: SessionNames,
  chosen?: number,
): Promise<Clip & { only?: string }> {
  const [turns, owner] = await Promise.all([
    allTurns(api, detail),
    names.enabled ? ownerName(api, names) : undefined,
  ]);
  const nameOf = (speaker: number) =>
    (names.personOf(speaker)?.isSelf ? owner : undefined) ?? names.labelOf(speaker);
  const isChosen = (turn: TranscriptTurn) => {
    if (!names.enabled || chosen === undefined) return true;
    const speaker = names.speakerOf(turn);
    return speaker !== undefined && keyOf(names, speaker) === keyOf(names, chosen);
  };

  const lines = turns.filter(isChosen).map((turn) => {
    const speaker = names.speakerOf(turn);
    return {
      who: speaker === undefined ? authorOf(names, turn) : nameOf(speaker),
      when: turn.offsetMs === undefined ? formatTime(turn.timestamp) : formatElapsed(turn.offsetMs),
      text: turn.text,
    };
  });
  const only = names.enabled && chosen !== undefined ? nameOf(chosen) : undefined;
  const header = { title: detail.session.title, when: sessionWhen(detail.session), only };
  return { ...transcriptClip(header, lines), ...(only !== undefined && { only }) };
}
