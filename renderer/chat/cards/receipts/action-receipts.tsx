/*
 * Draws a card for each receipt: its header, then the error, the summary and the labelled rows as
 * far as it has them. Whether there is an error decides both the icon and the failed styling. Each
 * receipt has a boundary of its own.
 */
import { Fragment } from 'react';
import type { ReceiptCard } from '../../../../main/library/transcript/transcript-turn.ts';
import { Card } from '../../../kit/cards/card.tsx';
import { CardBoundary } from '../../../kit/cards/card-boundary.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import styles from './receipts.module.css';

/** What the product AI did in other applications during a reply, or failed to do. */
export function ActionReceipts({ receipts }: { receipts: readonly ReceiptCard[] }) {
  return receipts.map((receipt) => (
    <CardBoundary key={receipt.id} of={receipt}>
      <Receipt receipt={receipt} />
    </CardBoundary>
  ));
}

function Receipt({ receipt: { header, error, summary, rows } }: { receipt: ReceiptCard }) {
  // An empty error text still counts as failed: the warning sign shows, though the paragraph for
  // it is left out.
  const failed = error !== undefined;
  // The label serves as the key of a row, so the labels within one receipt have to differ.
  return (
    <Card role="group" aria-label={header} tone="settled">
      <div className={styles.receipt} data-failed={failed || undefined}>
        <Icon name={failed ? 'warning' : 'check'} className={styles.sign} />
        <strong>{header}</strong>
        {error && <p>{error}</p>}
        {summary && <p>{summary}</p>}
        {rows.length > 0 && (
          <dl>
            {rows.map(({ label, text }) => (
              <Fragment key={label}>
                <dt>{label}</dt>
                <dd>{text}</dd>
              </Fragment>
            ))}
          </dl>
        )}
      </div>
    </Card>
  );
}
