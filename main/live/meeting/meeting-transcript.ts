/**
 * A meeting's lines. The committed ones are its transcript; once a sentence was shown early, people see a second
 * list instead, in which that sentence stays as it appeared. Ten partials a second are published beside thousands of
 * lines, so both lists are made anew only when a line changed, and of the same records where those didn't.
 */
import { present, unlessEmpty } from '../../base/values/stored-values.ts';
import type { EntitySpan, LiveLine } from '../live-meeting.ts';
import type { SentenceEvent, TurnsEvent } from '../scribe/scribe-events.ts';
import type { SessionLine } from '../session/live-view.ts';
import { splitTurn, type TurnPiece } from '../text/turn-splitting.ts';
import type { ScribeTurn } from '../text/turns.ts';
import type { MicActivity } from './mic-activity.ts';
import { createSpeakerBook, type SpeakerBook } from './speaker-book.ts';
import { speakerNames } from './speaker-names.ts';

/** An early sentence that ends this long before a committed line can't be a part of it. */
const NEAR_MS = 100;

interface LiveTurn extends TurnPiece {
  id: string;
  connection: number;
  /** "Speaker" and a number; empty while it isn't known. */
  speaker: string;
  entities?: EntitySpan[];
  isEarly?: true;
  /** What it was last published as. */
  shown?: LiveLine;
  written?: SessionLine;
}

export interface MeetingTranscript {
  addLines: (connection: number, event: TurnsEvent) => void;
  addSentence: (connection: number, event: SentenceEvent) => void;
  /** Answers whether two speakers with lines became one. */
  relabel: (connection: number, from: string, to: string) => boolean;
  shown: () => LiveLine[];
  committed: () => readonly SessionLine[];
  lastText: () => string | undefined;
  /** Where sentences are shown early: the end of the last line on show. */
  displayThroughMs: () => number | undefined;
}

export function createMeetingTranscript(meetingId: string, activity: MicActivity): MeetingTranscript {
  const turns: LiveTurn[] = [];
  let display: LiveTurn[] | undefined;
  const speakers = new Map<number, SpeakerBook>();
  let speakerCount = 0;

  // The microphone's spans aren't a reason to look again: a line's audio was mixed before it was sent.
  let named: { othersHeard: boolean; names: Map<string, string>; committed: SessionLine[] } | undefined;
  let shown: LiveLine[] | undefined;

  function bookOf(connection: number): SpeakerBook {
    const book = speakers.get(connection) ?? createSpeakerBook(() => `Speaker ${++speakerCount}`);
    speakers.set(connection, book);
    return book;
  }

  function withNames() {
    const othersHeard = activity.othersHeard();
    if (named?.othersHeard !== othersHeard) {
      const names = speakerNames(turns, activity.spans, othersHeard);
      named = { othersHeard, names, committed: turns.map((turn) => sessionLine(turn, names)) };
      shown = undefined;
    }
    return named;
  }

  function addEarly(list: LiveTurn[], connection: number, speaker: string, piece: TurnPiece): void {
    const { text, startMs, endMs } = piece;
    const id = `${meetingId}:display:${list.length}`;
    list.push({ id, connection, speaker, text, startMs, endMs, isEarly: true });
  }

  function follow(list: LiveTurn[], connection: number, added: LiveTurn[], rest: ScribeTurn[]): void {
    const from = (added[0]?.startMs ?? Number.POSITIVE_INFINITY) - NEAR_MS;
    for (const line of list.slice(list.findLastIndex(({ endMs }) => endMs < from) + 1)) {
      const middle = (line.startMs + line.endMs) / 2;
      const covering = added.find(({ startMs, endMs }) => startMs <= middle && middle <= endMs);
      if (line.isEarly && covering) Object.assign(line, { speaker: covering.speaker, connection });
    }
    for (const { text, startMs, endMs, marks } of rest) {
      const speaker = added.find((line) => line.endMs > startMs && line.startMs < endMs)?.speaker ?? '';
      for (const piece of splitTurn(text, startMs, endMs, marks)) addEarly(list, connection, speaker, piece);
    }
  }

  return {
    addLines(connection, event) {
      const first = turns.length;
      for (const turn of event.turns) {
        const speaker = bookOf(connection).speakerFor(turn.speaker);
        for (const piece of piecesOf(turn)) {
          turns.push({ id: `${meetingId}:${turns.length}`, connection, speaker, ...piece });
        }
      }
      const added = turns.slice(first);
      if (display && event.displayTurns) follow(display, connection, added, event.displayTurns);
      else display?.push(...added);
      named = undefined;
    },
    addSentence(connection, event) {
      display ??= [...turns];
      addEarly(display, connection, bookOf(connection).known(event.speaker) ?? '', event);
      shown = undefined;
    },
    relabel(connection, fromId, toId) {
      const labels = bookOf(connection).merge(fromId, toId);
      if (!labels) return false;
      for (const line of [...turns, ...(display ?? [])]) {
        if (line.connection === connection && line.speaker === labels.from) line.speaker = labels.to;
      }
      named = undefined;
      return true;
    },
    shown() {
      const { names } = withNames();
      shown ??= (display ?? turns).map((turn) => shownLine(turn, names));
      return shown;
    },
    committed: () => withNames().committed,
    lastText: () => turns.at(-1)?.text,
    displayThroughMs: () => display?.at(-1)?.endMs,
  };
}

/** The turn cut into lines, each with the entities that reach into it. */
function piecesOf(turn: ScribeTurn): (TurnPiece & { entities?: EntitySpan[] })[] {
  let to = 0;
  return splitTurn(turn.text, turn.startMs, turn.endMs, turn.marks).map((piece) => {
    const from = Math.max(to, turn.text.indexOf(piece.text, to));
    to = from + piece.text.length;
    const entities = (turn.entities ?? [])
      .filter(({ start, end }) => end > from && start < to)
      .map(({ start, end, type }) => ({
        start: Math.max(start, from) - from,
        end: Math.min(end, to) - from,
        type,
      }));
    return { ...piece, entities: unlessEmpty(entities) };
  });
}

function shownLine(turn: LiveTurn, names: Map<string, string>): LiveLine {
  const { id, speaker, text, startMs, endMs, entities } = turn;
  const who = names.get(speaker) ?? speaker;
  if (turn.shown?.who !== who) turn.shown = present({ id, who, text, startMs, endMs, entities });
  return turn.shown;
}

function sessionLine(turn: LiveTurn, names: Map<string, string>): SessionLine {
  const { id, text, startMs, endMs, written } = turn;
  const who = names.get(turn.speaker) ?? turn.speaker;
  const speaker = Number(turn.speaker.slice('Speaker '.length));
  if (written?.who === who && written.speaker === speaker) return written;
  turn.written = { id, who, text, startMs, endMs: Math.max(endMs, startMs), speaker };
  return turn.written;
}
