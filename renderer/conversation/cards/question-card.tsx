import type { ReactNode } from 'react';
import { Card, CardFoot, CardHead } from '../../kit/cards/card.tsx';

interface QuestionCardProps {
  id?: string;
  mark: ReactNode;
  head: string;
  /** The question. */
  body?: ReactNode;
  children?: ReactNode;
  /** Small buttons, the one to press next at the end. */
  actions?: ReactNode;
  /** It has its answer. */
  settled?: boolean;
}

/** A card that asks the user something. */
export function QuestionCard({ id, mark, head, body, children, actions, settled }: QuestionCardProps) {
  return (
    <Card
      id={id}
      role="group"
      aria-label={head}
      tone={settled ? 'settled' : 'asking'}
      tabIndex={id ? -1 : undefined}
    >
      <CardHead mark={mark} title={head}>
        {body}
      </CardHead>
      {children}
      {actions && <CardFoot>{actions}</CardFoot>}
    </Card>
  );
}
