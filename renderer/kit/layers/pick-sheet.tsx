/*
 * Shows named choices that a search narrows, and hands the id of the picked one to the caller. The
 * trimmed search filters the choices, and the ids of those left drive the virtual rows, so the
 * slice that is drawn and the spacers around it belong to the same list. Clicks and keys end in
 * the same callback. Picking doesn't close the sheet: that is up to the caller.
 */
import { useMemo, useRef, useState } from 'react';
import { FocusedSearch } from '../controls/search-field.tsx';
import { Icon } from '../icons/icon.tsx';
import type { PictureName } from '../icons/icons.ts';
import { useVirtualRows } from '../lists/use-virtual-rows.ts';
import { language } from '../translator.ts';
import { FormSheet } from './form-sheet.tsx';
import { meantChoice, pressAmongChoices } from './menu-keys.ts';
import styles from './pick-sheet.module.css';

interface PickSheetProps {
  title: string;
  subtitle: string;
  /** What stands in the field that narrows the list. */
  find: string;
  /**
   * The ids are the keys of the rows, so they have to be unique. A new array on each render would
   * undo the memoized filter.
   */
  choices: readonly { id: string; name: string }[];
  icon?: PictureName;
  /** The one that holds. */
  current?: string;
  /**
   * Gets the trimmed search, which is empty when there were no choices to begin with.
   */
  noMatch: (query: string) => string;
  onPick: (id: string) => void;
  onClose: () => void;
}

/**
 * Only an estimate: the rows that are drawn get measured.
 */
const ROW_HEIGHT = 34;

/** Finds one of many, of which only those in sight are drawn. */
export function PickSheet(props: PickSheetProps) {
  const { title, subtitle, find, choices, icon, current, noMatch, onPick, onClose } = props;
  const [search, setSearch] = useState('');

  // Spaces alone leave every choice in, since each name includes the empty string.
  const query = search.trim();
  const found = useMemo(
    () => choices.filter(({ name }) => lower(name).includes(lower(query))),
    [choices, query],
  );
  const keys = useMemo(() => found.map(({ id }) => id), [found]);
  const list = useRef<HTMLElement>(null);
  const drawn = useVirtualRows({ keys, estimate: ROW_HEIGHT, scroller: list });

  // Looks among the choices that the search left, not among all of them. Where none is meant,
  // nothing happens.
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
        <div ref={drawn.attach} className={styles.choices} role="listbox" aria-label={title}>
          <div style={{ height: drawn.before }} />
          {found.slice(drawn.start, drawn.end).map(({ id, name }, place) => (
            <div key={id} ref={drawn.measure(id)} className={styles.choice} role="presentation">
              <button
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
            </div>
          ))}
          <div style={{ height: drawn.after }} />
          {found.length === 0 && <p>{noMatch(query)}</p>}
        </div>
      </search>
    </FormSheet>
  );
}

/**
 * Names and search must both go through this, as the language decides the outcome: in Turkish, "I"
 * becomes a dotless "ı", and one side lowered otherwise would no longer match.
 */
function lower(text: string): string {
  return text.toLocaleLowerCase(language);
}
