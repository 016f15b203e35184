import { useEffect, useRef, useState } from 'react';
import { SearchField } from '../controls/search-field.tsx';
import { FormSheet } from '../layers/form-sheet.tsx';
import { pressAmongChoices } from '../layers/menu-keys.ts';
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
  const content = useRef<HTMLElement>(null);
  useEffect(() => content.current?.querySelector('input')?.focus(), []);

  const sought = search.trim();
  const found = tags.filter((name) => lower(name).includes(lower(sought)));
  return (
    <FormSheet title={t('list.tags')} subtitle={t('list.more-tags', { count: tags.length })} close={onClose}>
      <search
        ref={content}
        className={styles.picker}
        onKeyDown={(event) => pressAmongChoices(event.currentTarget, event.nativeEvent)}
      >
        <SearchField label={t('list.find-tag')} value={search} onChange={setSearch} />
        <div className={styles.tags} role="listbox" aria-label={t('list.tags')}>
          {found.map((name, place) => (
            <button
              key={name}
              type="button"
              role="option"
              aria-selected={tag !== undefined && isSameTag(name, tag)}
              // The arrows lead to the others.
              tabIndex={place === 0 ? 0 : -1}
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
      </search>
    </FormSheet>
  );
}

function lower(text: string): string {
  return text.toLocaleLowerCase(language);
}
