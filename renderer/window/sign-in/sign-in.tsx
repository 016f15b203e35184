import { useState } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { useApi } from '../../kit/api.tsx';
import { useEscape } from '../../kit/layers/use-escape.ts';
import { Stage } from '../stage/stage.tsx';
import { AccountFieldsStep } from './account-fields-step.tsx';
import { BrowserStep } from './browser-step.tsx';
import { CodeStep } from './code-step.tsx';
import styles from './sign-in.module.css';
import { StartStep } from './start-step.tsx';

/** The state of the sign-in, drawn. Only the core moves it on: a step sends what the person chose and waits. */
export function SignIn({ auth }: { auth: Exclude<AuthState, { status: 'signed_in' }> }) {
  const api = useApi();
  // Outlives the steps: whoever comes back finds the address still there.
  const [email, setEmail] = useState('');

  function cancel() {
    api.auth.cancelSignIn().catch(() => {});
  }

  useEscape(auth.status === 'signing_in', cancel);

  function step() {
    if (auth.status === 'signed_out') {
      return <StartStep email={email} onEmail={setEmail} error={auth.error} />;
    }
    switch (auth.step) {
      case 'email_code':
        return <CodeStep email={auth.email} error={auth.error} busy={auth.busy} />;
      case 'browser':
        return <BrowserStep link={auth.link} onCancel={cancel} />;
      case 'account_fields':
        // Another attempt, or other fields, begin with empty ones.
        return <AccountFieldsStep key={`${auth.generation}:${auth.fields.join()}`} account={auth} />;
    }
  }

  return (
    <Stage onBack={auth.status === 'signing_in' && auth.step !== 'browser' ? cancel : undefined}>
      {step()}
      {auth.environment !== 'prod' && <span className={styles.environment}>{auth.environment}</span>}
    </Stage>
  );
}
