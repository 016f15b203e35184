import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { MAX_LIVE_NOTES_BYTES } from '../../../main/live/notes/notes-limit.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Kbd } from '../../kit/controls/kbd.tsx';
import { isCommandEnter, TextArea, writeOn } from '../../kit/controls/text-area.tsx';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { useLastWord } from '../../kit/page/last-word.ts';
import { t } from '../../kit/translator.ts';
import styles from './own-notes.module.css';

interface OwnNotesEditorProps {
  heading: ReactNode;
  text: string;
  /** Called once, with the text to save or without any. */
  onClose: (text?: string) => void;
}

const SAVE_KEYS = shortcutLabel('⌘↩');

/** The own words as a field, which saves when it is left in any way but with Escape. */
export function OwnNotesEditor({ heading, text, onClose }: OwnNotesEditorProps) {
  const [typed, setTyped] = useState(text);
  const isOpen = useRef(true);

  function close(toSave?: string) {
    if (!isOpen.current) return;
    isOpen.current = false;
    onClose(toSave);
  }

  /** A field that is taken away need not be told that it lost the focus. */
  useLastWord(() => {
    if (typed !== text) close(typed);
  });

  function press(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    const saves = isCommandEnter(event);
    if (!saves && event.key !== 'Escape') return;
    event.preventDefault();
    close(saves ? typed : undefined);
  }

  return (
    <>
      <div className={styles.head}>
        {heading}
        {/* A press that took the focus would close the field, and then meet the button in its place. */}
        <Button
          kind="quiet"
          size="small"
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => close(typed)}
        >
          {t('ui.done')}
          <Kbd>{SAVE_KEYS}</Kbd>
        </Button>
      </div>
      <TextArea
        ref={writeOn}
        label={t('sessions.your-notes')}
        rows={Math.max(typed.split('\n').length + 1, 3)}
        maxLength={MAX_LIVE_NOTES_BYTES}
        spellCheck
        value={typed}
        onChange={(event) => setTyped(event.target.value)}
        onBlur={() => close(typed)}
        onKeyDown={press}
      />
      <p className={styles.hint}>{t('notes.own-hint', { key: SAVE_KEYS })}</p>
    </>
  );
}
