// biome-ignore-all lint/suspicious/noArrayIndexKey: a value never changes, and its entries may repeat
import { asItStands } from '../../../../main/base/values/text.ts';
import { type ActionValue, isKnownValue } from '../../../../main/conversation/cards/readable-action.ts';
import { NamedBlanks, WholeText } from '../../../conversation/cards/whole-text.tsx';
import styles from './approval.module.css';
import { entriesOf } from './approval-rules.ts';

/** One value of an action, to be read. Whatever it holds is text. */
export function ApprovalValue({ value }: { value: ActionValue }) {
  if (!isKnownValue(value)) return <WholeText code>{JSON.stringify(value, null, 2)}</WholeText>;
  switch (value.kind) {
    case 'text':
      return <NamedBlanks text={value.text} />;
    case 'code':
      return <WholeText code>{value.text}</WholeText>;
    case 'table':
      return <Table columns={value.columns} rows={value.rows} />;
    case 'people':
    case 'list':
      return (
        <ul className={styles.list}>
          {entriesOf(value)?.map((entry, place) => (
            <li key={place}>{entry}</li>
          ))}
        </ul>
      );
  }
}

function Table({ columns, rows }: { columns: string[]; rows: string[][] }) {
  return (
    <div className={styles.table}>
      <table>
        <thead>
          <tr>
            {columns.map((column, place) => (
              <th key={place}>{column}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((cells, row) => (
            <tr key={row}>
              {cells.map((cell, place) => (
                <td key={place}>{asItStands(cell)}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
