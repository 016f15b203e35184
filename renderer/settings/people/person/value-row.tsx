import { type KeyboardEvent, useRef, useState } from 'react';
import { MAX_NAME } from '../../../../main/bridge/limits.ts';
import { useLastWord } from '../../../kit/page/last-word.ts';
import { language, t } from '../../../kit/translator.ts';
import styles from './person.module.css';

interface ValueRowProps {
  label: string;
  value?: string;
  placeholder?: string;
  editable?: boolean;
  /** Gets the new text without the blanks around it, and answers whether it was saved. */
  onSave?: (text: string) => Promise<boolean>;
}

/** One thing that is known of somebody, changed where it stands. */
export function ValueRow({ label, value = '', placeholder, editable, onSave }: ValueRowProps) {
  const [draft, setDraft] = useState<string>();
  /** What couldn't be saved: the next edit begins with it. */
  const [unsaved, setUnsaved] = useState<string>();
  /** What it said when the field was opened: whoever types nothing puts nothing back over what came since. */
  const opened = useRef(value);
  const isDropped = useRef(false);
  /** Whoever works by the keyboard goes on from where the field was. */
  const [byKey, setByKey] = useState(false);

  /** Enter and Escape leave the field too, so that it is left only once. */
  async function leave() {
    if (draft === undefined) return;
    const text = draft.trim();
    setDraft(undefined);
    setUnsaved(undefined);
    if (isDropped.current || text === value || text === opened.current) return;
    const isSaved = await onSave?.(text);
    if (!isSaved) setUnsaved(text);
  }

  // Some ways out of the page leave the field no time to be left.
  useLastWord(() => void leave());

  function press(event: KeyboardEvent<HTMLInputElement>) {
    if (event.nativeEvent.isComposing || !['Enter', 'Escape'].includes(event.key)) return;
    // The settings would step back on Escape.
    event.preventDefault();
    isDropped.current = event.key === 'Escape';
    setByKey(true);
    event.currentTarget.blur();
  }

  function edit() {
    isDropped.current = false;
    opened.current = value;
    setByKey(false);
    setDraft(unsaved ?? value);
  }

  return (
    <div className={styles.value}>
      <b>{label}</b>
      {draft !== undefined ? (
        <input
          // biome-ignore lint/a11y/noAutofocus: it stands where the user has just clicked
          autoFocus
          aria-label={label}
          placeholder={placeholder}
          spellCheck={false}
          maxLength={MAX_NAME}
          value={draft}
          onFocus={(event) => event.currentTarget.select()}
          onChange={(event) => setDraft(event.currentTarget.value)}
          onKeyDown={press}
          onBlur={() => void leave()}
        />
      ) : editable ? (
        <button
          type="button"
          // biome-ignore lint/a11y/noAutofocus: it takes the focus back from the field
          autoFocus={byKey}
          aria-label={`${t('people.edit-field', { field: label.toLocaleLowerCase(language) })}: ${value || placeholder}`}
          data-unset={value === '' || undefined}
          onClick={edit}
        >
          {value || placeholder}
        </button>
      ) : (
        <span>{value}</span>
      )}
    </div>
  );
}
