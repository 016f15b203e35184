/** How one part of a turn stands, which decides what is drawn around its words. */
import { isLive } from '../../../../main/conversation/events/agent-turn.ts';
import { changeTotals, editedFiles } from '../../../../main/conversation/steps/edited-files.ts';
import type { TurnInputs } from '../turn-inputs.ts';
import type { ShownTurn } from './shown-turn.ts';
import type { WorkerPart } from './turn-parts.ts';

export interface PartStanding {
  /** It is under way in its own conversation: its status stands under its words, not over them. */
  ongoing: boolean;
  /** Stop stands in the head, since a request's card has the foot. */
  stopsInHead: boolean;
  /** The last line: that the worker is at work, or why it isn't. */
  foot?: 'live' | 'state';
  /** The time in its head. */
  time?: string;
}

export function partStanding(
  { turn, last, at }: WorkerPart,
  { remote, device, headless, onControl }: Pick<TurnInputs, 'remote' | 'device' | 'headless' | 'onControl'>,
): PartStanding {
  const { status, request, startedAt, finishedAt, saidAt } = turn;
  const ongoing = !remote && isLive(status) && turn.provider !== 'tovra';
  if (!last) return { ongoing, stopsInHead: false, time: at };

  const runs = status === 'running';
  const time = ongoing || runs ? (at ?? startedAt ?? finishedAt) : (finishedAt ?? saidAt ?? at ?? startedAt);
  const stopsInHead = ongoing && runs && request !== undefined && onControl !== undefined && !headless;
  if (!ongoing || stopsInHead) return { ongoing, stopsInHead, time };
  return { ongoing, stopsInHead, time, foot: runs && !request && !device?.asleep ? 'live' : 'state' };
}

export interface ChangeTotals {
  added: number;
  removed: number;
  undone?: boolean;
}

/** What a turn changed; nothing if it changed nothing. Claude may edit a file without saying what changed in it. */
export function turnChanges({
  provider,
  items,
  checkpointed = 0,
  undone,
}: ShownTurn): ChangeTotals | undefined {
  const files = editedFiles(items, { withLocations: provider === 'claude' });
  const { added, removed } = changeTotals(files);
  const changed = added + removed > 0 || checkpointed > 0 || (provider === 'claude' && files.length > 0);
  return changed ? { added, removed, undone: undone !== undefined } : undefined;
}
