import { Suspense, use } from 'react';
import { type Specimens as Group, readGroup } from './groups.ts';
import styles from './specimens.module.css';

const read = new Map<string, Promise<Group>>();

function groupNamed(name: string): Promise<Group> {
  const group = read.get(name) ?? readGroup(name);
  read.set(name, group);
  return group;
}

/** One group as the page of a window, so that its menus and sheets have a window to open in. */
export function Specimens({ group }: { group: string }) {
  return (
    <main className={styles.specimens}>
      <Suspense>
        <All group={groupNamed(group)} />
      </Suspense>
    </main>
  );
}

function All({ group }: { group: Promise<Group> }) {
  return Object.entries(use(group)).map(([name, Specimen]) => (
    <section key={name} aria-label={name}>
      <h2>{name}</h2>
      <div className={styles.specimen}>
        <Specimen />
      </div>
    </section>
  ));
}
