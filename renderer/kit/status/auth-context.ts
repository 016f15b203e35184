import { createContext } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';

/** Whose window it is, for everything that is drawn while somebody is signed in. */
export const AuthContext = createContext<AuthState | undefined>(undefined);
