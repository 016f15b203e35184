/*
 * Draws the transcription languages as a searchable group of radio buttons and hands the picked
 * code to onChoose. The chosen value belongs to the parent; only the query is kept here, and each
 * change of it filters the constant list again.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { TRANSCRIPTION_LANGUAGES } from '../../../main/library/settings/transcription-languages.ts';
import { FocusedSearch } from '../../kit/controls/search-field.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { pressAmongChoices } from '../../kit/layers/menu-keys.ts';
import { t } from '../../kit/translator.ts';
import styles from './language-list.module.css';
import { detailOf, labelOf, matches } from './languages.ts';

interface LanguageListProps {
  value: string;
  onChoose: (code: string) => void;
}

/** A hundred languages and more, so one searches. Return takes the first that was found for some letters. */
export function LanguageList({ value, onChoose }: LanguageListProps) {
  const [query, setQuery] = useState('');
  // An empty query matches every language, so the whole list shows at first.
  const found = TRANSCRIPTION_LANGUAGES.filter((row) => matches(row, query));
  const list = useRef<HTMLDivElement>(null);

  // Runs once, before the first paint: the list opens at the chosen language without a visible
  // jump, and later searching doesn't move it.
  useLayoutEffect(() => {
    const chosen = list.current?.querySelector<HTMLElement>('[aria-checked="true"]');
    if (!list.current || !chosen) return;
    // With the row at 900 and a list 300 high this gives 750, which puts the row's top edge in the
    // middle. Near the start the result is negative, which the browser takes as 0.
    list.current.scrollTop = chosen.offsetTop - list.current.clientHeight / 2;
  }, []);

  function takeFirst() {
    const [first] = found;
    // Without letters the first row is merely the top of the list, so nothing is chosen.
    if (first && query.trim()) onChoose(first.code);
  }

  return (
    <search
      className={styles.panel}
      onKeyDown={(event) => pressAmongChoices(event.currentTarget, event.nativeEvent, takeFirst)}
    >
      <FocusedSearch label={t('settings.meetings.language.search')} value={query} onChange={setQuery} />
      <div
        ref={list}
        className={styles.list}
        role="radiogroup"
        aria-label={t('settings.meetings.language.title')}
      >
        {found.map((row) => {
          const detail = detailOf(row);
          return (
            // biome-ignore lint/a11y/useSemanticElements: a native one would choose with every press of an arrow
            <button
              key={row.code}
              type="button"
              role="radio"
              aria-checked={row.code === value}
              onClick={() => onChoose(row.code)}
            >
              <span>
                <b>{labelOf(row.code)}</b>
                {detail && <small>{detail}</small>}
              </span>
              {row.code === value && <Icon name="check" />}
            </button>
          );
        })}
        {found.length === 0 && <p>{t('settings.meetings.language.no-match')}</p>}
      </div>
    </search>
  );
}
