/** What one or several turns changed, and whose changes may be taken back. */
import { type AgentTurn, isLive } from '../../../main/conversation/events/agent-turn.ts';
import type { TurnItem } from '../../../main/conversation/events/turn-item.ts';
import {
  type ChangedFile,
  changeTotals,
  editedFiles,
} from '../../../main/conversation/steps/edited-files.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';

type Worked = Pick<AgentTurn, 'items'>;

export interface TurnTotals {
  files: number;
  added: number;
  removed: number;
}

export interface UndoOffer {
  turn: TurnTotals;
  /** The later turns whose changes go with it. */
  later?: TurnTotals & { messages: number };
}

/** The files that some turns changed, one entry for each path, in the order in which they were first touched. */
export function changedFilesOf(turns: readonly Worked[], includeEditLocations = false): ChangedFile[] {
  return editedFiles(turns.flatMap(editsOf), { withLocations: includeEditLocations });
}

/**
 * The edits of each turn. They are asked of hundreds whenever one of them edits a file, so each is looked through
 * once.
 */
const knownEdits = new WeakMap<Worked['items'], TurnItem[]>();

function editsOf({ items }: Worked): TurnItem[] {
  const edits = knownEdits.get(items) ?? items.filter(isEdit);
  knownEdits.set(items, edits);
  return edits;
}

const knownPaths = new WeakMap<AgentTurn, string[]>();

/** The paths that a turn changed; none once it is undone. */
export function pathsChangedBy(turn: AgentTurn): readonly string[] {
  if (turn.undone) return [];
  const paths =
    knownPaths.get(turn) ?? changedFilesOf([turn], turn.provider === 'claude').map(({ path }) => path);
  knownPaths.set(turn, paths);
  return paths;
}

export function isEdit(item: TurnItem): boolean {
  if (item.type !== 'tool') return false;
  return item.tool.toolKind === 'edit' || item.tool.content?.some((part) => 'diff' in part) === true;
}

export function totalsOf(turns: readonly Worked[], includeEditLocations = false): TurnTotals {
  const files = changedFilesOf(turns, includeEditLocations);
  return { files: files.length, ...changeTotals(files) };
}

/** Whether a turn may still write: after a stop that its computer never confirmed, too. */
export function holdsConversation({
  status,
  stopConfirmed,
}: Pick<AgentTurn, 'status' | 'stopConfirmed'>): boolean {
  return isLive(status) || (status === 'stopped' && stopConfirmed === false);
}

/** `undoAgents` are those that the computer can undo for; one that doesn't say can do it for Claude. */
export function undoOffer(
  provider: ConversationProvider,
  turns: readonly AgentTurn[],
  taskId: string,
  undoAgents: readonly string[] = ['claude'],
): UndoOffer | undefined {
  if (provider === 'codex' || provider === 'tovra' || !undoAgents.includes(provider)) return undefined;
  const place = turns.findIndex((turn) => turn.taskId === taskId);
  const asked = turns[place];
  if (!asked || asked.undone || turns.some(holdsConversation)) return undefined;

  const count = (counted: readonly AgentTurn[]): TurnTotals =>
    provider === 'claude'
      ? totalsOf(counted, true)
      : { ...totalsOf(counted), files: counted.reduce((sum, { checkpointed = 0 }) => sum + checkpointed, 0) };
  const turn = count([asked]);
  if (turn.files === 0) return undefined;
  const later = turns.slice(place + 1).filter((each) => !each.undone && count([each]).files > 0);
  return later.length > 0 ? { turn, later: { messages: later.length, ...count(later) } } : { turn };
}
