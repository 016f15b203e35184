import { Icon } from '../../kit/icons/icon.tsx';
import type { PlusRow } from './plus-groups.ts';
import styles from './plus-menu.module.css';

interface PlusOptionProps {
  id: string;
  row: PlusRow;
  /** What is searched for. */
  words: readonly string[];
  lit: boolean;
  onLight: (row: PlusRow) => void;
  onPick: (row: PlusRow) => void;
}

export function PlusOption({ id, row, words, lit, onLight, onPick }: PlusOptionProps) {
  const { icon, title, snippet, meta, ticked, disabled, goes, choice } = row;
  return (
    <button
      id={id}
      type="button"
      className={styles.row}
      role="option"
      aria-selected={lit}
      aria-checked={ticked}
      data-more={'all' in choice || undefined}
      title={title}
      tabIndex={-1}
      disabled={disabled}
      onMouseDown={(event) => event.preventDefault()}
      onMouseMove={() => !disabled && onLight(row)}
      onClick={() => onPick(row)}
    >
      {icon ? <Icon name={icon} /> : <span className="icon" />}
      <span className={styles.words}>
        <span className={styles.title}>{title}</span>
        {snippet && (
          <span className={styles.snippet}>
            <Marked text={snippet} words={words} />
          </span>
        )}
      </span>
      {meta && <span className={styles.meta}>{meta()}</span>}
      {goes && <Icon name="chevronRight" />}
      {ticked && <Icon name="check" className={styles.tick} />}
    </button>
  );
}

/** A text with the searched words in bold. */
function Marked({ text, words }: { text: string; words: readonly string[] }) {
  const longestFirst = words.toSorted((one, other) => other.length - one.length);
  const anyWord = longestFirst.map((word) => word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')).join('|');
  const pieces = anyWord ? text.split(new RegExp(`(${anyWord})`, 'i')) : [text];
  // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text have only their places
  return pieces.map((piece, at) => (at % 2 === 1 ? <b key={at}>{piece}</b> : piece));
}
