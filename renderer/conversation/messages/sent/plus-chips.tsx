import { Icon } from '../../../kit/icons/icon.tsx';
import { keyOf } from '../../../kit/references/ask-gone.ts';
import { referenceCaption } from '../../../kit/references/captions.ts';
import { useGone } from '../../../kit/references/use-gone.ts';
import styles from './chips.module.css';
import { PlusChip } from './plus-chip.tsx';
import { carriedReferences, type TitledReference } from './sent-text.ts';

interface PlusChipsProps {
  todos?: readonly { id: string; title?: string }[];
  /** The title of a to-do that sending will make: it can't be opened yet, and wasn't deleted either. */
  newTodo?: string;
  sources?: readonly TitledReference[];
  /** Files that aren't in the library: they can't be opened from here. */
  files?: readonly { id: string; title?: string }[];
}

/** What a message, a plan or a proposal carries, in a row. */
export function PlusChips({ todos, newTodo, sources, files = [] }: PlusChipsProps) {
  const references = carriedReferences(todos, sources);
  const isGone = useGone(references);
  if (references.length + files.length === 0 && !newTodo) return null;
  return (
    <div className={styles.chips}>
      {newTodo && <StillChip icon="todos" name={newTodo} />}
      {references.map((each) => (
        <PlusChip key={keyOf(each)} reference={each} title={each.title} gone={isGone(each)} />
      ))}
      {files.map(({ id, title }) => (
        <StillChip key={id} icon="files" name={title || referenceCaption({ kind: 'file' })} />
      ))}
    </div>
  );
}

function StillChip({ icon, name }: { icon: 'todos' | 'files'; name: string }) {
  return (
    <span className={styles.chip} title={name}>
      <Icon name={icon} />
      <span className={styles.name}>{name}</span>
    </span>
  );
}
