import styles from './inline-code.module.css';

/** Plain words, in which what stands between two backticks is code. */
export function InlineCode({ text }: { text: string }) {
  return text.split(/`([^`]+)`/).map((piece, place) =>
    place % 2 === 0 ? (
      piece
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: a piece of a text is nothing but its place
      <Code key={place}>{piece}</Code>
    ),
  );
}

export function Code({ children }: { children: string }) {
  return <code className={styles.code}>{children}</code>;
}
