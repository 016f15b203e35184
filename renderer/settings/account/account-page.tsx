import { useState } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { t } from '../../kit/translator.ts';
import { ActivityRow } from '../activity/activity-row.tsx';
import { RowButton } from '../rows/row.tsx';
import { PlanRows } from './plan-rows.tsx';
import { ProfileHeader } from './profile-header.tsx';
import { SignOutSheet } from './sign-out-sheet.tsx';

interface AccountPageProps {
  auth: AuthState;
  onOpenActivity: () => void;
}

/** Whose account it is, what it pays for, and how much it is used. */
export function AccountPage({ auth, onOpenActivity }: AccountPageProps) {
  const [leaving, setLeaving] = useState(false);
  return (
    <>
      <ProfileHeader auth={auth} />
      <div>
        <RowButton onClick={() => setLeaving(true)}>{t('account.sign-out')}</RowButton>
      </div>
      <PlanRows />
      <ActivityRow onOpen={onOpenActivity} />
      {leaving && <SignOutSheet onCancel={() => setLeaving(false)} />}
    </>
  );
}
