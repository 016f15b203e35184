/*
 * Holds the text area for the meeting's notes and passes its events to the page's `notes`, which
 * owns the text. React is given no value for the field, so a redraw doesn't touch the text or the
 * caret.
 */
import { useLayoutEffect, useRef } from 'react';
import { useStore } from '../../kit/data/store.ts';
import { t } from '../bridge.ts';
import { TAKES_KEYS } from '../controls/takes-keys.ts';
import { page } from '../page.ts';
import styles from './notes-field.module.css';

export function NotesField({ hidden }: { hidden: boolean }) {
  const { notes } = page;
  const ready = useStore(notes.ready);
  const field = useRef<HTMLTextAreaElement>(null);

  // A layout effect runs within the synchronous first render, so the field is attached before that
  // render returns.
  useLayoutEffect(() => notes.attach(field.current), []);
  useLayoutEffect(() => {
    // Leaving the field runs `onBlur` below, so hiding it also sends the notes and gives up the
    // keyboard.
    if (hidden) field.current?.blur();
  }, [hidden]);

  return (
    <div className={styles.notes} hidden={hidden}>
      <textarea
        {...TAKES_KEYS}
        ref={field}
        aria-label={t('live-meeting.notes')}
        placeholder={t(ready ? 'live-meeting.type-notes' : 'meeting-panel.preparing-notes')}
        disabled={!ready}
        spellCheck
        onInput={notes.typed}
        onCompositionStart={notes.compositionStarted}
        onCompositionEnd={notes.compositionEnded}
        onBlur={(event) => {
          // The notes go out before the core is told that typing has ended.
          notes.send();
          TAKES_KEYS.onBlur(event);
        }}
        onKeyDown={({ key, nativeEvent, currentTarget }) => {
          // During composition Escape belongs to the input method, so it must not leave the field.
          if (key === 'Escape' && !nativeEvent.isComposing) currentTarget.blur();
        }}
      />
    </div>
  );
}
