/*
 * Shows a sheet with a search field above the tags, narrowed at each keystroke. The search is
 * state of the sheet, and the tags found are worked out from it anew at each drawing. A click on
 * one closes the sheet and reports the name.
 */
import { useEffect, useRef, useState } from 'react';
import { FormSheet } from '../layers/form-sheet.tsx';
import { SearchField } from '../search-field.tsx';
import { language, t } from '../translator.ts';
import styles from './tag-picker-sheet.module.css';
import { isSameTag } from './tags.ts';

interface TagPickerSheetProps {
  tags: readonly string[];
  tag?: string;
  onPick: (name: string) => void;
  onClose: () => void;
}

/** Finds one of many tags. */
export function TagPickerSheet({ tags, tag, onPick, onClose }: TagPickerSheetProps) {
  const [search, setSearch] = useState('');
  const content = useRef<HTMLDivElement>(null);
  // Once, after the first drawing, the field gets the focus; it is reached through the wrapper
  // around it.
  useEffect(() => content.current?.querySelector('input')?.focus(), []);

  const sought = search.trim();
  // The search may stand anywhere in a name: " Work " finds "Homework". Blanks alone find all
  // tags.
  const found = tags.filter((name) => lower(name).includes(lower(sought)));
  return (
    <FormSheet title={t('list.tags')} subtitle={t('list.more-tags', { count: tags.length })} close={onClose}>
      <div ref={content}>
        <SearchField label={t('list.find-tag')} value={search} onChange={setSearch} />
      </div>
      <div className={styles.tags} role="listbox" aria-label={t('list.tags')}>
        {found.map((name) => (
          <button
            key={name}
            type="button"
            role="option"
            aria-selected={tag !== undefined && isSameTag(name, tag)}
            onClick={() => {
              onClose();
              onPick(name);
            }}
          >
            {name}
          </button>
        ))}
        {found.length === 0 && <p>{t('list.no-matching-tag', { tag: sought })}</p>}
      </div>
    </FormSheet>
  );
}

/**
 * Both sides are lowered by the rules of one language, as in Turkish "I" becomes a dotless "ı".
 */
function lower(text: string): string {
  return text.toLocaleLowerCase(language);
}
