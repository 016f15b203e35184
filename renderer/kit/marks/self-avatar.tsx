/*
 * Hands the sign-in state from `AuthContext` to `AccountAvatar`, so the picture follows every
 * change of that context.
 */
import { type ComponentProps, useContext } from 'react';
import { AuthContext } from '../status/auth-context.ts';
import { AccountAvatar } from './account-avatar.tsx';

/** Whoever is signed in. */
export function SelfAvatar({ size = 'line' }: Pick<ComponentProps<typeof AccountAvatar>, 'size'>) {
  return <AccountAvatar auth={useContext(AuthContext)} size={size} />;
}
