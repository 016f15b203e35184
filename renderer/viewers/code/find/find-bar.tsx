import { type KeyboardEvent, useEffect } from 'react';
import { t } from '../../../kit/translator.ts';
import styles from './find-bar.module.css';
import type { Find } from './use-find.ts';

export function FindBar({ find }: { find: Find }) {
  const { query, index, matches, field, close, ask, step } = find;
  useEffect(() => field.current?.focus(), [field]);

  function press(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Escape') {
      // The pane around the file listens to it too.
      event.stopPropagation();
      event.preventDefault();
      close();
    } else if (event.key === 'Enter') {
      event.preventDefault();
      step(event.shiftKey ? -1 : 1);
    }
  }

  return (
    <search className={styles.bar} data-raised>
      <input
        ref={field}
        placeholder={t('files.find')}
        aria-label={t('files.find-in-file')}
        spellCheck={false}
        autoComplete="off"
        value={query}
        onChange={(event) => ask(event.target.value)}
        onFocus={(event) => event.target.select()}
        onKeyDown={press}
      />
      <output>
        {query && matches.length === 0 && t('files.no-results')}
        {matches.length > 0 && t('files.match-of', { index: index + 1, count: matches.length })}
      </output>
    </search>
  );
}
