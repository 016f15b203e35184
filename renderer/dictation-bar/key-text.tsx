/*
 * Draws a translated sentence with a key cap in the place where its language puts the key, by
 * translating it with a mark for the key and cutting it there.
 */
import type { TextKey } from '../../catalogs/translator.ts';
import styles from './bar.module.css';
import { t } from './translator.ts';

/**
 * A control character, which doesn't occur in ordinary sentences.
 */
const KEY_MARK = '\u0001';

/** The sentence before and after its key, wherever a language puts that. */
function aroundKey(text: TextKey): [before: string, after: string] {
  const [before = '', ...rest] = t(text, { key: KEY_MARK }).split(KEY_MARK);
  return [before, rest.join(KEY_MARK)];
}

export function KeyText({ text, keyLabel }: { text: TextKey; keyLabel: string }) {
  const [before, after] = aroundKey(text);
  return (
    <>
      {before}
      <KeyCap label={keyLabel} />
      {after}
    </>
  );
}

export function KeyCap({ label }: { label: string }) {
  return <kbd className={styles.key}>{label}</kbd>;
}
