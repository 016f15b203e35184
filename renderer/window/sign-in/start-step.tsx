import { type FormEvent, useEffect, useState } from 'react';
import type { SignInProvider } from '../../../main/account/sign-in/auth-state.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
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

const FIRST_RETRY_MS = 2_000;
const LONGEST_RETRY_MS = 60_000;

/** None may mean that there was no network yet, and who has an account with Apple alone can't do without. */
function askUntilThereAre(
  auth: Pick<BridgeObject['auth'], 'signInProviders'>,
  take: (providers: SignInProvider[]) => void,
): () => void {
  let retry: ReturnType<typeof setTimeout> | undefined;
  let isWanted = true;
  async function ask(pause: number) {
    const providers = await auth.signInProviders().catch(() => []);
    if (!isWanted) return;
    take(providers);
    if (providers.length === 0) retry = setTimeout(ask, pause, Math.min(2 * pause, LONGEST_RETRY_MS));
  }
  void ask(FIRST_RETRY_MS);
  return () => {
    isWanted = false;
    clearTimeout(retry);
  };
}

/** The other ways in. Their places are held until the core says which there are, so that nothing jumps. */
function Providers() {
  const { auth } = useApi();
  const [providers, setProviders] = useState<SignInProvider[]>();
  useEffect(() => askUntilThereAre(auth, setProviders), [auth]);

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
