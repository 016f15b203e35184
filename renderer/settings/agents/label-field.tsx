import { useEffect, useRef, useState } from 'react';
import { TextField } from '../../kit/controls/text-field.tsx';
import { giveFocusBack } from '../../kit/layers/focus.ts';
import { useLastWord } from '../../kit/page/last-word.ts';
import { t } from '../../kit/translator.ts';

const MAX_LABEL_LENGTH = 60;

interface LabelFieldProps {
  label: string;
  /** Called once: with the text, or with nothing when the user gave it up. */
  onFinish: (text?: string) => void;
}

/** Takes the place of a label while it is changed. */
export function LabelField({ label, onFinish }: LabelFieldProps) {
  // The label may change elsewhere meanwhile: whoever typed nothing doesn't put the old one back.
  const [opened] = useState(label);
  const [text, setText] = useState(label);
  const field = useRef<HTMLInputElement>(null);
  const isFinished = useRef(false);
  const [cameFrom] = useState(() => document.activeElement);
  useEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);

  /** Enter takes the field away, and with that the focus: that is no second end. */
  function finish(result?: string) {
    if (isFinished.current) return;
    isFinished.current = true;
    onFinish(result === opened ? undefined : result);
  }

  useLastWord(() => {
    if (text !== opened) finish(text);
  });

  function finishByKey(result?: string) {
    finish(result);
    if (field.current) giveFocusBack(field.current, cameFrom);
  }

  return (
    <TextField
      ref={field}
      label={t('agents.folders.name-for-phone')}
      maxLength={MAX_LABEL_LENGTH}
      value={text}
      onChange={(event) => setText(event.currentTarget.value)}
      onBlur={() => finish(text)}
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
        // Enter would press what has the focus next, and the settings would step back on Escape.
        event.preventDefault();
        event.stopPropagation();
        finishByKey(event.key === 'Enter' ? text : undefined);
      }}
    />
  );
}
