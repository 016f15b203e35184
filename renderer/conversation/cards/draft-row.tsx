import type { ReactNode } from 'react';
import { RowFrame, type RowLook, type Tick, TickBox } from './row-frame.tsx';

interface DraftRowProps extends RowLook {
  /** As a rule a `ToChip`. */
  to?: ReactNode;
  words: string;
  /** Chips of what goes along. */
  plus?: ReactNode;
  status?: ReactNode;
  tick?: Tick;
  openLabel?: string;
}

/** Something that the user may send: to whom, and in which words. It stands in `CardRows`. */
export function DraftRow({ to, words, plus, status, tick, openLabel = words, ...look }: DraftRowProps) {
  return (
    <RowFrame
      {...look}
      openLabel={openLabel}
      lead={tick && <TickBox {...tick} />}
      title={
        <>
          {to}
          {to && ' '}
          {words}
        </>
      }
    >
      {(plus || status) && (
        <>
          {plus}
          {status}
        </>
      )}
    </RowFrame>
  );
}
