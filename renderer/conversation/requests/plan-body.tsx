/*
 * Shows a plan as a numbered list if `planRows` can split it into rows, and as Markdown if not.
 */
import { Markdown } from '../../kit/markdown/markdown.tsx';
import { WholeText } from '../cards/whole-text.tsx';
import { InlineCode } from '../turn/status/inline-code.tsx';
import styles from './request-card.module.css';
import { planRows } from './request-payload.ts';

export function PlanBody({ plan }: { plan: string }) {
  const rows = planRows(plan);
  // An empty array would count as rows too; only a falsy result leads to Markdown.
  return <WholeText>{rows ? <PlanRows rows={rows} /> : <Markdown source={plan} kind="chat" />}</WholeText>;
}

function PlanRows({ rows }: { rows: readonly string[] }) {
  return (
    <ol className={styles.rows}>
      {rows.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row of a plan is nothing but its number
        <li key={place}>
          <InlineCode text={row} />
        </li>
      ))}
    </ol>
  );
}
