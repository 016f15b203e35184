import { Fragment, type ReactNode } from 'react';
import styles from './facts.module.css';

/** What there is to say of an item under its title, in one line. What there is nothing of is left out. */
export function Facts({ children }: { children: readonly ReactNode[] }) {
  const said = children.filter(Boolean);
  return (
    <div className={styles.facts}>
      {said.map((fact, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a fact has no name but its place
        <Fragment key={place}>
          {place > 0 && <span aria-hidden="true">·</span>}
          <span>{fact}</span>
        </Fragment>
      ))}
    </div>
  );
}
