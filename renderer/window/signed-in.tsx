import type { AccountProfile } from '../../main/account/auth-state.ts';
import { useApi } from '../kit/api.tsx';
import { Avatar } from '../kit/avatar.tsx';
import { Button } from '../kit/button.tsx';
import { t } from '../kit/translator.ts';
import styles from './signed-in.module.css';
import { Stage } from './stage.tsx';

/** Whose Noriva this is, and the way out. */
export function SignedIn({ account = {} }: { account?: AccountProfile }) {
  const { auth } = useApi();
  const name = account.name ?? account.email ?? t('account.fallback-name');
  return (
    <Stage figure={<Avatar name={name} picture={account.avatar} size="large" />}>
      <div className={styles.account}>
        <h1>{name}</h1>
        {account.name && account.email && <p>{account.email}</p>}
      </div>
      <Button onClick={() => auth.signOut().catch(() => {})}>{t('account.sign-out')}</Button>
    </Stage>
  );
}
