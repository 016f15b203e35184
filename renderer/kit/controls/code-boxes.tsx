import {
  type ChangeEvent,
  type ClipboardEvent,
  type KeyboardEvent,
  useEffect,
  useRef,
  useState,
} from 'react';
import { t } from '../translator.ts';
import styles from './code-boxes.module.css';
import { CODE_LENGTH, type CodeEntry, enterDigits, eraseDigit, nearestBox } from './code-entry.ts';

interface CodeBoxesProps {
  value: string;
  onChange: (code: string) => void;
  disabled?: boolean;
}

/** A one-time code, one box a digit. Whenever it is empty and can be typed, the first box has the focus. */
export function CodeBoxes({ value, onChange, disabled }: CodeBoxesProps) {
  const boxes = useRef<(HTMLInputElement | null)[]>([]);
  /** What an input method is still composing: the box must hold it, or the composition would break off. */
  const [composed, setComposed] = useState<{ box: number; text: string }>();

  const empty = value === '';
  useEffect(() => {
    if (empty && !disabled) boxes.current[0]?.focus();
  }, [empty, disabled]);

  function goOn(entry: CodeEntry | undefined) {
    if (!entry) return;
    if (entry.code !== value) onChange(entry.code);
    boxes.current[entry.box]?.focus();
  }

  function type(event: ChangeEvent<HTMLInputElement>, box: number) {
    const { nativeEvent, currentTarget } = event;
    const typing = nativeEvent instanceof InputEvent;
    if (typing && nativeEvent.isComposing) return setComposed({ box, text: currentTarget.value });
    // A digit typed beside the one that the box holds comes alone in the event; a filled-in code doesn't.
    goOn(enterDigits(value, box, (typing && nativeEvent.data) || currentTarget.value));
  }

  function compositionEnded(box: number, text: string) {
    setComposed(undefined);
    goOn(enterDigits(value, box, text));
  }

  function paste(event: ClipboardEvent, box: number) {
    event.preventDefault();
    goOn(enterDigits(value, box, event.clipboardData.getData('text')));
  }

  function press(event: KeyboardEvent, box: number) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Backspace') goOn(eraseDigit(value, box));
    else if (event.key === 'ArrowLeft') boxes.current[nearestBox(box - 1)]?.focus();
    else if (event.key === 'ArrowRight') boxes.current[nearestBox(box + 1)]?.focus();
    else return;
    event.preventDefault();
  }

  return (
    <fieldset className={styles.boxes} aria-label={t('sign-in.code')} disabled={disabled}>
      {Array.from({ length: CODE_LENGTH }, (_, box) => (
        <input
          // biome-ignore lint/suspicious/noArrayIndexKey: a box is its place
          key={box}
          ref={(element) => {
            boxes.current[box] = element;
          }}
          aria-label={t('sign-in.digit', { number: box + 1 })}
          inputMode="numeric"
          autoComplete={box === 0 ? 'one-time-code' : 'off'}
          value={composed?.box === box ? composed.text : (value[box] ?? '')}
          onFocus={(event) => event.currentTarget.select()}
          onClick={(event) => event.currentTarget.select()}
          onChange={(event) => type(event, box)}
          onCompositionEnd={(event) => compositionEnded(box, event.data)}
          onPaste={(event) => paste(event, box)}
          onKeyDown={(event) => press(event, box)}
        />
      ))}
    </fieldset>
  );
}
