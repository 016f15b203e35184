import { useEffect, useState } from 'react';
import type { AuthState } from '../../main/account/auth-state.ts';
import { useApi } from '../kit/api.tsx';
import { SignIn } from './sign-in/sign-in.tsx';
import { SignedIn } from './signed-in.tsx';

/** What the window shows follows from the sign-in: nothing until it is known. */
export function App() {
  const auth = useAuthState();
  if (!auth) return null;
  if (auth.status !== 'signed_in') return <SignIn auth={auth} />;
  return <SignedIn account={auth.account} />;
}

function useAuthState(): AuthState | undefined {
  const { auth } = useApi();
  const [state, setState] = useState<AuthState>();
  useEffect(() => {
    // Subscribed before it reads, so that no change falls between. A failed read leaves it to the next change.
    const unsubscribe = auth.onChange(setState);
    auth.getState().then(setState, () => {});
    return unsubscribe;
  }, [auth]);
  return state;
}
