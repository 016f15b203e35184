import { useEffect, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { CodeBoxes } from '../../kit/controls/code-boxes.tsx';
import { CODE_LENGTH } from '../../kit/controls/code-entry.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { t } from '../../kit/translator.ts';
import { Step } from '../stage/step.tsx';
import { useRequest } from './use-request.ts';

const RESEND_COOLDOWN_S = 30;

interface CodeStepProps {
  email: string;
  error?: string;
  busy?: boolean;
}

export function CodeStep({ email, error, busy = false }: CodeStepProps) {
  const { auth } = useApi();
  const [code, setCode] = useState('');
  const [checking, follow] = useRequest();
  const [secondsLeft, restartWait] = useCountdown(RESEND_COOLDOWN_S);
  const waiting = checking || busy;

  useEffect(() => {
    if (error) setCode('');
  }, [error]);

  async function enter(entered: string) {
    setCode(entered);
    if (entered.length < CODE_LENGTH || checking) return;
    await follow(auth.submitEmailCode(entered));
    // Whoever is still here needs another code, also where a second wrong one brings the same error again.
    setCode('');
  }

  function resend() {
    restartWait();
    auth.resendEmailCode().catch(() => {});
  }

  return (
    <Step title={t('sign-in.check-email')} note={<WhereTheCodeWent email={email} />}>
      <CodeBoxes value={code} onChange={enter} disabled={waiting} />
      {waiting ? (
        <Spinner label={t('common.loading')} />
      ) : (
        <>
          {error && <InlineError>{error}</InlineError>}
          <Button kind="link" onClick={resend} disabled={secondsLeft > 0}>
            {secondsLeft > 0 ? t('sign-in.resend-in', { seconds: secondsLeft }) : t('sign-in.resend')}
          </Button>
        </>
      )}
    </Step>
  );
}

/** Stands for the address while its sentence is translated, so that the address can be drawn apart. */
const SLOT = '\0';

function WhereTheCodeWent({ email }: { email: string }) {
  const [before, after] = t('sign-in.code-sent', { email: SLOT }).split(SLOT);
  const [name, host] = email.split(/(?=@)/);
  return (
    <>
      {before}
      <strong>
        {name}
        <wbr />
        {host}
      </strong>
      {after}
      <br />
      {t('sign-in.check-junk')}
    </>
  );
}

function useCountdown(seconds: number): [secondsLeft: number, restart: () => void] {
  const [startedAt, setStartedAt] = useState(() => performance.now());
  const [now, setNow] = useState(startedAt);
  useEffect(() => {
    const ticking = setInterval(() => setNow(performance.now()), 1000);
    return () => clearInterval(ticking);
  }, []);

  function restart() {
    const restartedAt = performance.now();
    setStartedAt(restartedAt);
    setNow(restartedAt);
  }
  return [Math.max(0, seconds - Math.floor((now - startedAt) / 1000)), restart];
}
