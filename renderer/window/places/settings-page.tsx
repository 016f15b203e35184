import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Avatar } from '../../kit/marks/avatar.tsx';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { accountLines } from '../../kit/status/account-lines.ts';
import { t } from '../../kit/translator.ts';
import { Stage } from '../stage/stage.tsx';
import type { Place } from './place.ts';
import styles from './settings-page.module.css';

interface SettingsPageProps {
  place: Place;
  auth: AuthState;
  onClose: () => void;
}

/** Settings take the whole window: so far they say whose they are. */
export function SettingsPage({ auth, onClose }: SettingsPageProps) {
  const title = t('settings.title');
  usePageTitle(title);
  const { name, email, avatar } = accountLines(auth);
  return (
    <Stage figure={<Avatar name={name} picture={avatar} size="large" />}>
      <div className={styles.account}>
        <h1>{name}</h1>
        {email && <p>{email}</p>}
      </div>
      <Button onClick={onClose}>{t('settings.done')}</Button>
    </Stage>
  );
}
