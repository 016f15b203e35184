/** A reply from top to bottom: its words in pieces, and between them runs of steps and of files. */
import type { AgentOutput } from '../../../../main/conversation/files/agent-output.ts';
import { turnFlow } from '../../../kit/threads/turn-flow.ts';
import { type StepNode, stepTree } from '../../steps/step-tree.ts';
import { entryStep, flowItemsOf, isItem, type ShownTurn, type TurnEntry } from './shown-turn.ts';

export type FlowPiece = { key: string } & (
  | { text: string /** Where it begins in the reply. */; offset: number }
  | { entries: TurnEntry[] }
);

export type EntryRun = { key: string } & ({ nodes: StepNode[] } | { outputs: AgentOutput[] });

/** A piece keeps its key while the reply grows. */
export function replyFlow(turn: ShownTurn): FlowPiece[] {
  // Each search begins where the last piece ended, so repeated words get their own offset. With
  // the text "Yes. Yes." and two pieces "Yes.", the first is at 0 and sets `end` to 4; the second
  // is found at 5, not at 0 again.
  let end = 0;
  let pieces = 0;
  return turnFlow(turn.text, flowItemsOf(turn)).map((part) => {
    if (part.kind === 'items') return { key: `entries-${part.items[0]?.id}`, entries: part.items };
    const offset = turn.text.indexOf(part.text, end);
    end = offset + part.text.length;
    // Counts the pieces of words alone, so a run of entries that appears between them doesn't
    // change their keys.
    return { key: `words-${pieces++}`, text: part.text, offset };
  });
}

/**
 * Joins neighbours of the same sort and keeps their order: steps a and b, file c, step d give
 * three runs with the keys a, c and d.
 */
export function entryRuns(entries: readonly TurnEntry[]): EntryRun[] {
  const runs: { key: string; ofFiles: boolean; entries: TurnEntry[] }[] = [];
  for (const entry of entries) {
    const ofFiles = outputOf(entry) !== undefined;
    const last = runs.at(-1);
    if (last?.ofFiles === ofFiles) last.entries.push(entry);
    else runs.push({ key: entry.id, ofFiles, entries: [entry] });
  }
  return runs.map(({ key, ofFiles, entries: run }) =>
    ofFiles
      ? { key, outputs: run.flatMap((entry) => outputOf(entry) ?? []) }
      : { key, nodes: stepTree(run.flatMap((entry) => entryStep(entry) ?? [])) },
  );
}

function outputOf(entry: TurnEntry): AgentOutput | undefined {
  return isItem(entry) && entry.type === 'output' ? entry.output : undefined;
}
