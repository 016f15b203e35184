import type { ReactNode } from 'react';
import { Card } from '../../kit/cards/card.tsx';
import { FoldButton } from './fold-button.tsx';
import { CardRows } from './row-frame.tsx';

interface FoldLineProps {
  /** The chat scrolls to the card by it, and gives it the focus. */
  id: string;
  text: string;
  open: boolean;
  onToggle: () => void;
  /** Rows. */
  children?: ReactNode;
}

/** What was sent, in one line that opens into its rows. */
export function FoldLine({ id, text, open, onToggle, children }: FoldLineProps) {
  return (
    <Card id={id} tone="settled" tabIndex={-1}>
      <FoldButton open={open} onToggle={onToggle}>
        {text}
      </FoldButton>
      {open && <CardRows>{children}</CardRows>}
    </Card>
  );
}
