import { type FormEvent, useEffect, useRef, useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { FormSheet } from '../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import styles from './full-name-sheet.module.css';

const MAX_NAME_LENGTH = 256;

interface FullNameSheetProps {
  firstName: string;
  lastName: string;
  onSave: (firstName: string, lastName: string) => void;
  onClose: () => void;
}

export function FullNameSheet({ firstName, lastName, onSave, onClose }: FullNameSheetProps) {
  const [opened] = useState({ first: firstName.trim(), last: lastName.trim() });
  const [typed, setTyped] = useState({ first: firstName, last: lastName });
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);

  const first = typed.first.trim();
  const last = typed.last.trim();
  const savable = first !== '' && (first !== opened.first || last !== opened.last);

  function submit(event: FormEvent) {
    event.preventDefault();
    if (savable) onSave(first, last);
  }

  return (
    <FormSheet title={t('account.profile.name')} close={onClose}>
      <form className={styles.form} onSubmit={submit}>
        <TextField
          ref={field}
          label={t('account.profile.first-name')}
          maxLength={MAX_NAME_LENGTH}
          value={typed.first}
          onChange={({ currentTarget }) => setTyped({ ...typed, first: currentTarget.value })}
        />
        <TextField
          label={t('account.profile.last-name')}
          maxLength={MAX_NAME_LENGTH}
          value={typed.last}
          onChange={({ currentTarget }) => setTyped({ ...typed, last: currentTarget.value })}
        />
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
