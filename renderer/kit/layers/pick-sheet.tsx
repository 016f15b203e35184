import { useState } from 'react';
import { FocusedSearch } from '../controls/search-field.tsx';
import { Icon } from '../icons/icon.tsx';
import type { PictureName } from '../icons/icons.ts';
import { language } from '../translator.ts';
import { FormSheet } from './form-sheet.tsx';
import { meantChoice, pressAmongChoices } from './menu-keys.ts';
import styles from './pick-sheet.module.css';

interface PickSheetProps {
  title: string;
  subtitle: string;
  /** What stands in the field that narrows the list. */
  find: string;
  choices: readonly { id: string; name: string }[];
  icon?: PictureName;
  /** The one that holds. */
  current?: string;
  noMatch: (query: string) => string;
  onPick: (id: string) => void;
  onClose: () => void;
}

/** Finds one of many. */
export function PickSheet(props: PickSheetProps) {
  const { title, subtitle, find, choices, icon, current, noMatch, onPick, onClose } = props;
  const [search, setSearch] = useState('');

  const query = search.trim();
  const found = choices.filter(({ name }) => lower(name).includes(lower(query)));
  function takeMeant() {
    const meant = meantChoice(found, query, ({ name }) => name);
    if (meant) onPick(meant.id);
  }

  return (
    <FormSheet title={title} subtitle={subtitle} close={onClose}>
      <search
        className={styles.picker}
        onKeyDown={(event) => pressAmongChoices(event.currentTarget, event.nativeEvent, takeMeant)}
      >
        <FocusedSearch label={find} value={search} onChange={setSearch} />
        <div className={styles.choices} role="listbox" aria-label={title}>
          {found.map(({ id, name }, place) => (
            <button
              key={id}
              type="button"
              role="option"
              aria-selected={id === current}
              title={name}
              // The arrows lead to the others.
              tabIndex={place === 0 ? 0 : -1}
              onClick={() => onPick(id)}
            >
              {icon && <Icon name={icon} />}
              <span>{name}</span>
              {id === current && <Icon name="check" />}
            </button>
          ))}
          {found.length === 0 && <p>{noMatch(query)}</p>}
        </div>
      </search>
    </FormSheet>
  );
}

function lower(text: string): string {
  return text.toLocaleLowerCase(language);
}
