import type { FormEvent, MouseEvent, ReactNode } from 'react';
import type { AccountField, AccountFields, AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Checkbox } from '../../kit/controls/checkbox.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import { Step } from '../stage/step.tsx';
import styles from './account-fields-step.module.css';
import { useRequest } from './use-request.ts';

const AUTOFILL = {
  password: 'new-password',
  first_name: 'given-name',
  last_name: 'family-name',
  username: 'username',
};

interface AccountFieldsStepProps {
  account: Extract<AuthState, { step: 'account_fields' }>;
}

/** What a new account still needs before it exists. */
export function AccountFieldsStep({ account }: AccountFieldsStepProps) {
  const { auth } = useApi();
  const [sending, follow] = useRequest();
  const busy = sending || account.busy === true;

  function send(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    const form = event.currentTarget;
    const answers = answersIn(form, account.fields);
    // The password goes from the page at once, whatever becomes of the request.
    const password = form.elements.namedItem('password');
    if (password instanceof HTMLInputElement) password.value = '';
    void follow(auth.submitAccountFields(answers, account.generation));
  }

  return (
    <Step title={t('sign-in.complete-account')} note={account.email}>
      <form onSubmit={send} aria-busy={busy}>
        <fieldset className={styles.fields} disabled={busy}>
          {account.fields.map((field) =>
            field === 'legal_accepted' ? null : (
              <TextField
                key={field}
                name={field}
                type={field === 'password' ? 'password' : 'text'}
                autoComplete={AUTOFILL[field]}
                label={t(`sign-in.field-${field}`)}
                required
                autoFocus={field === account.fields[0]}
              />
            ),
          )}
          {account.fields.includes('legal_accepted') && (
            <Checkbox name="legal_accepted" value="true" required>
              {t('sign-in.agree')} <OutsideLink url={account.termsUrl}>{t('sign-in.terms')}</OutsideLink>{' '}
              {t('sign-in.and')} <OutsideLink url={account.privacyUrl}>{t('sign-in.privacy')}</OutsideLink>
            </Checkbox>
          )}
        </fieldset>
        {account.error && <InlineError>{account.error}</InlineError>}
        <Button type="submit" kind="primary" size="large" disabled={busy}>
          {busy ? t('sign-in.sending') : t('sign-in.continue')}
        </Button>
      </form>
    </Step>
  );
}

/** Opens in the person's browser, and the page stays where it is. */
function OutsideLink({ url = '', children }: { url?: string; children: ReactNode }) {
  const { app } = useApi();
  function open(event: MouseEvent) {
    event.preventDefault();
    app.openExternal(url).catch(() => {});
  }
  return (
    <a href={url} onClick={open}>
      {children}
    </a>
  );
}

/** The answers as they stand in the form: a box that isn't ticked has none. */
function answersIn(form: HTMLFormElement, asked: AccountField[]): AccountFields {
  const typed = new FormData(form);
  const answers: AccountFields = {};
  for (const field of asked) {
    const answer = typed.get(field);
    if (typeof answer === 'string') answers[field] = answer;
  }
  return answers;
}
