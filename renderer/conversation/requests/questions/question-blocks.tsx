/** The two ways to answer one question: by picking or typing, and by a value that is never shown. */
import { type KeyboardEvent, useState } from 'react';
import { MAX_AGENT_ANSWER } from '../../../../main/bridge/limits.ts';
import type { RequestQuestion } from '../../../../main/conversation/events/agent-request.ts';
import { atFirstPress } from '../../../kit/controls/first-press.ts';
import { TextField } from '../../../kit/controls/text-field.tsx';
import { onThis } from '../../../kit/formats/device-wording.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { isWriting } from '../../../kit/page/writing.ts';
import { t } from '../../../kit/translator.ts';
import styles from './questions.module.css';

interface ChoiceBlockProps {
  question: RequestQuestion;
  picked: readonly string[];
  /** None while the field for words of one's own is closed. */
  typed?: string;
  disabled: boolean;
  onPick: (label: string) => void;
  /** Without words it opens the field. */
  onType: (words?: string) => void;
  onSubmit: () => void;
}

export function ChoiceBlock({
  question,
  picked,
  typed,
  disabled,
  onPick,
  onType,
  onSubmit,
}: ChoiceBlockProps) {
  const { options, multiSelect } = question;
  // The same request may stand on a second card, whose field must not take the focus from this one.
  const [openedHere, setOpenedHere] = useState(false);
  function openOther() {
    setOpenedHere(true);
    onType();
  }
  return (
    <>
      {options.map(({ label, description }) => (
        <button
          key={label}
          type="button"
          className={styles.option}
          data-picked={picked.includes(label) || undefined}
          aria-pressed={multiSelect ? picked.includes(label) : undefined}
          disabled={disabled}
          onClick={atFirstPress(() => onPick(label))}
        >
          <span className={multiSelect ? styles.box : styles.round}>
            {multiSelect && picked.includes(label) && <Icon name="check" />}
          </span>
          <span className={styles.words}>
            <b>{label}</b> {description && <small>{description}</small>}
          </span>
        </button>
      ))}
      <button
        type="button"
        className={styles.option}
        aria-expanded={typed !== undefined}
        disabled={disabled}
        onClick={openOther}
      >
        <Icon name="pen" />
        {t('agent.request.other')}
      </button>
      {typed !== undefined && (
        <TextField
          label={t('agent.request.your-answer')}
          autoFocus={openedHere}
          value={typed}
          maxLength={MAX_AGENT_ANSWER}
          onChange={({ target }) => onType(target.value)}
          onKeyDown={atEnter(onSubmit)}
        />
      )}
      {multiSelect && <p className={styles.note}>{t('agent.request.choose-any')}</p>}
    </>
  );
}

interface SecretFieldProps {
  autoFocus: boolean;
  value: string;
  onChange: (value: string) => void;
  onSubmit: () => void;
}

export function SecretField({ autoFocus, value, onChange, onSubmit }: SecretFieldProps) {
  return (
    <>
      <TextField
        ref={autoFocus ? focusUnlessWriting : undefined}
        type="password"
        autoComplete="off"
        label={t('agent.request.value')}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={atEnter(onSubmit)}
      />
      <p className={styles.note}>{onThis(t('agent.request.secret-note'))}</p>
    </>
  );
}

/**
 * The rest of what somebody is writing would land in it, unseen. Asked once the field stands there: that of the question
 * before, which was just answered, has gone by then.
 */
function focusUnlessWriting(field: HTMLInputElement | null) {
  if (!isWriting()) field?.focus();
}

/** The Enter that ends a composition belongs to the input method. */
function atEnter(submit: () => void) {
  return (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    // The caret goes on to the message box at once, which would get the line break of this very key.
    event.preventDefault();
    submit();
  };
}
