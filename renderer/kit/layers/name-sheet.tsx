/*
 * Asks for a short text in a form sheet and hands it, trimmed, to the caller. The draft and the
 * last refusal live in the sheet's own state: typing changes the one and clears the other, and a
 * submit saves only a name that passes every check, then asks to be closed. The sheet for a new
 * tag is the same form with fixed words and a length limit.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { MAX_TAG_LENGTH } from '../../../main/library/records/tags.ts';
import { Button } from '../controls/button.tsx';
import { TextField } from '../controls/text-field.tsx';
import { InlineError } from '../feedback/inline-error.tsx';
import { t } from '../translator.ts';
import { FormSheet } from './form-sheet.tsx';
import styles from './name-sheet.module.css';
import { SheetButtons } from './sheet.tsx';

interface NameSheetProps {
  title: string;
  subtitle?: string;
  /** The field's name for assistive technology. */
  label: string;
  /**
   * The present name. Left out, it counts as empty, so whatever isn't blank can be saved.
   */
  value?: string;
  /** Stands after the field and isn't part of the name: a file's extension, for one. */
  suffix?: string;
  placeholder?: string;
  maxLength?: number;
  /** Says why a name can't be had, where it can't. */
  refuse?: (name: string) => string | undefined;
  /**
   * Gets the trimmed name without the suffix. The call to close follows at once, without waiting
   * for a result.
   */
  onSave: (name: string) => void;
  onClose: () => void;
}

/** Asks for a name, or for another one. */
export function NameSheet(props: NameSheetProps) {
  const {
    title,
    subtitle,
    label,
    value = '',
    suffix,
    placeholder,
    maxLength,
    refuse,
    onSave,
    onClose,
  } = props;
  // Only the first render reads the value here: a later one doesn't replace what was typed.
  const [text, setText] = useState(value);
  const [refusal, setRefusal] = useState<string>();
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    field.current?.focus();
    // With the old name selected, typing replaces it.
    field.current?.select();
  }, []);

  // The field keeps its spaces. From "Plan", the text " Plan " can't be saved, and "Plans " is
  // saved as "Plans".
  const name = text.trim();
  const savable = name !== '' && name !== value;

  function submit(event: FormEvent) {
    // Otherwise the browser would send the form itself and load a page.
    event.preventDefault();
    if (!savable) return;
    const reason = refuse?.(name);
    // Only undefined lets a name through. After a refusal the sheet stays open with the text as it
    // was.
    if (reason !== undefined) return setRefusal(reason);
    onSave(name);
    onClose();
  }

  return (
    <FormSheet title={title} subtitle={subtitle} close={onClose}>
      <form className={styles.form} onSubmit={submit}>
        <div className={styles.name}>
          <TextField
            ref={field}
            label={label}
            placeholder={placeholder ?? ''}
            maxLength={maxLength}
            value={text}
            onChange={(event) => {
              setText(event.currentTarget.value);
              setRefusal(undefined);
            }}
          />
          {suffix && <span>{suffix}</span>}
        </div>
        {refusal && <InlineError>{refusal}</InlineError>}
        <SheetButtons>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit" disabled={!savable}>
            {t('common.save')}
          </Button>
        </SheetButtons>
      </form>
    </FormSheet>
  );
}

interface NewTagSheetProps {
  /** What gets the tag, in words. */
  what: string;
  onAdd: (tag: string) => void;
  onClose: () => void;
}

/**
 * Passes no check of its own, so a tag that exists already still reaches the caller.
 */
export function NewTagSheet({ what, onAdd, onClose }: NewTagSheetProps) {
  return (
    <NameSheet
      title={t('ui.new-tag.title')}
      subtitle={t('ui.new-tag.subtitle', { what })}
      label={t('ui.new-tag.label')}
      maxLength={MAX_TAG_LENGTH}
      onSave={onAdd}
      onClose={onClose}
    />
  );
}
