import { type FormEvent, useEffect, useState } from 'react';
import type { SignInProvider } from '../../../main/account/sign-in/auth-state.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import { Step } from '../stage/step.tsx';
import { AppleLogo, GoogleLogo } from './provider-logos.tsx';
import styles from './start-step.module.css';
import { useRequest } from './use-request.ts';

const PROVIDER_LABEL = { google: t('sign-in.google'), apple: t('sign-in.apple') };
const PROVIDER_LOGO = { google: GoogleLogo, apple: AppleLogo };

interface StartStepProps {
  email: string;
  onEmail: (email: string) => void;
  error?: string;
}

export function StartStep({ email, onEmail, error }: StartStepProps) {
  const { auth } = useApi();
  const [sending, follow] = useRequest();

  function send(event: FormEvent) {
    event.preventDefault();
    void follow(auth.sendEmailCode(email.trim()));
  }

  return (
    <Step title={t('sign-in.title')}>
      <Providers />
      <form onSubmit={send} aria-busy={sending}>
        <TextField
          type="email"
          autoComplete="email"
          label={t('sign-in.email')}
          value={email}
          onChange={(event) => onEmail(event.currentTarget.value)}
          autoFocus
        />
        <Button type="submit" kind="primary" size="large" disabled={sending || !email.includes('@')}>
          {sending ? t('sign-in.sending') : t('sign-in.continue')}
        </Button>
      </form>
      {error && <InlineError>{error}</InlineError>}
    </Step>
  );
}

/** The other ways in. Their places are held until the core says which there are, so that nothing jumps. */
function Providers() {
  const { auth } = useApi();
  const [providers, setProviders] = useState<SignInProvider[]>();
  useEffect(() => {
    auth.signInProviders().then(setProviders, () => setProviders([]));
  }, [auth]);

  if (providers?.length === 0) return null;
  return (
    <div className={styles.providers}>
      {providers
        ? providers.map((provider) => {
            const Logo = PROVIDER_LOGO[provider];
            return (
              <Button
                key={provider}
                size="large"
                onClick={() => void auth.signInWithBrowser(provider).catch(() => {})}
              >
                <Logo />
                {PROVIDER_LABEL[provider]}
              </Button>
            );
          })
        : ['google', 'apple'].map((each) => <div key={each} className={styles.awaited} />)}
      <div className={styles.or}>{t('sign-in.or')}</div>
    </div>
  );
}
