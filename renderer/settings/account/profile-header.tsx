import { type ChangeEvent, useRef, useState } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { useApi } from '../../kit/api.tsx';
import { useProblem } from '../../kit/data/late-failures.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { dataAddress } from '../../kit/files/data-address.ts';
import { AccountAvatar } from '../../kit/marks/account-avatar.tsx';
import { accountLines } from '../../kit/status/account-lines.ts';
import { t } from '../../kit/translator.ts';
import { type CroppedPhoto, CropSheet } from './crop-sheet.tsx';
import { FullNameSheet } from './full-name-sheet.tsx';
import styles from './profile-header.module.css';

const PICTURES = 'image/png,image/jpeg,image/webp,image/heic';

/** The account's picture and name. A change shows at once in every window, and goes back if it is refused. */
export function ProfileHeader({ auth }: { auth: AuthState }) {
  const { account } = useApi();
  const [problem, setProblem] = useProblem();
  const [picture, setPicture] = useState<string>();
  const [naming, setNaming] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);
  const { name, detail } = accountLines(auth);
  const { firstName = '', lastName = '' } = (auth.status === 'signed_in' && auth.account) || {};

  async function choose({ currentTarget: input }: ChangeEvent<HTMLInputElement>) {
    const [file] = input.files ?? [];
    // The same file can then be chosen again.
    input.value = '';
    if (!file) return;
    setProblem(undefined);
    try {
      setPicture(await dataAddress(file));
    } catch {
      setProblem(t('account.profile.unreadable'));
    }
  }

  function savePhoto({ bytes, address }: CroppedPhoto) {
    setPicture(undefined);
    account.setPhoto(bytes, address).catch(() => setProblem(t('account.profile.photo-failed')));
  }

  function saveName(first: string, last: string) {
    setNaming(false);
    setProblem(undefined);
    account.setName(first, last).catch(() => setProblem(t('account.profile.name-failed')));
  }

  return (
    <header className={styles.profile}>
      <button
        type="button"
        className={styles.photo}
        aria-label={t('account.profile.change-photo')}
        title={t('account.profile.change-photo')}
        onClick={() => chooser.current?.click()}
      >
        <AccountAvatar auth={auth} size="large" />
        {/* Only for the eye: the button's name says what is edited. */}
        <span aria-hidden="true" data-word={t('common.edit')} />
      </button>
      <input
        ref={chooser}
        type="file"
        hidden
        accept={PICTURES}
        aria-label={t('account.profile.choose-photo')}
        onChange={choose}
      />
      <div className={styles.words}>
        <button
          type="button"
          aria-label={t('account.profile.edit-name', { name })}
          onClick={() => setNaming(true)}
        >
          {name}
        </button>
        {detail && <small>{detail}</small>}
        {problem && <InlineError>{problem}</InlineError>}
      </div>
      {picture !== undefined && (
        <CropSheet source={picture} onSave={savePhoto} onClose={() => setPicture(undefined)} />
      )}
      {naming && (
        <FullNameSheet
          firstName={firstName}
          lastName={lastName}
          onSave={saveName}
          onClose={() => setNaming(false)}
        />
      )}
    </header>
  );
}
