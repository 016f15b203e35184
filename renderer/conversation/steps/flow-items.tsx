import { useContext } from 'react';
import { OutputStrip } from '../outputs/output-strip.tsx';
import { entryRuns } from '../turn/rules/reply-flow.ts';
import type { TurnEntry } from '../turn/rules/shown-turn.ts';
import { StepLinksContext } from './step-links.ts';
import { StepRows } from './step-row.tsx';
import { isYou } from './step-tree.ts';

/** What happened between two paragraphs of a reply. Folded, it keeps the files and the user's own words. */
export function FlowItems({ items, folded }: { items: readonly TurnEntry[]; folded: boolean }) {
  const { outputs } = useContext(StepLinksContext);
  return entryRuns(items).map((run) =>
    'nodes' in run ? (
      <StepRows key={run.key} nodes={folded ? run.nodes.filter(isYou) : run.nodes} />
    ) : (
      outputs && <OutputStrip key={run.key} {...outputs} outputs={run.outputs} />
    ),
  );
}
