/**
 * What stands in a conversation and can be acted on: a request, a plan, a proposal, a piece of work. One frame for all
 * of them, so that only what waits for the user stands out.
 */
import type { ComponentProps, ReactNode } from 'react';
import styles from './card.module.css';

interface CardProps extends Omit<ComponentProps<'section'>, 'className'> {
  /** `asking` while it waits for the user, `settled` once it is only a record. */
  tone?: 'plain' | 'asking' | 'settled';
}

export function Card({ tone = 'plain', ...rest }: CardProps) {
  return (
    <section
      {...rest}
      className={styles.card}
      data-tone={tone}
      data-raised={tone !== 'settled' || undefined}
    />
  );
}

interface CardHeadProps {
  /** An icon, a logo or an agent's mark. */
  mark?: ReactNode;
  title: ReactNode;
  /** A quieter line under the title. */
  children?: ReactNode;
  /** At the end of the line: a state, a small control. */
  aside?: ReactNode;
}

export function CardHead({ mark, title, children, aside }: CardHeadProps) {
  return (
    <div className={styles.head}>
      {mark && <span className={styles.mark}>{mark}</span>}
      <div className={styles.words}>
        <div className={styles.title}>{title}</div>
        {children && <div className={styles.line}>{children}</div>}
      </div>
      {aside && <div className={styles.aside}>{aside}</div>}
    </div>
  );
}

/** Small buttons, the one to press next at the end. */
export function CardFoot({ children }: { children: ReactNode }) {
  return <div className={styles.foot}>{children}</div>;
}
