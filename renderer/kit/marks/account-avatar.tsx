import type { ComponentProps } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { Avatar } from './avatar.tsx';

interface AccountAvatarProps extends Pick<ComponentProps<typeof Avatar>, 'size'> {
  auth: AuthState | undefined;
}

/** Without a name the address lends its first letter; without either it is anybody's picture. */
export function AccountAvatar({ auth, size }: AccountAvatarProps) {
  const { name, email, avatar } = (auth?.status === 'signed_in' && auth.account) || {};
  return <Avatar name={name ?? email ?? ''} picture={avatar} size={size} />;
}
