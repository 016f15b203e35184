/*
 * Declares the steps of signing in and out, by emailed code or through the browser. Most steps
 * answer with the resulting `AuthState`, so a page can choose its next screen from the answer
 * alone. The `auth.onChange` event carries the same type, which lets one handler serve both.
 */
import type { AccountFields, AuthState, SignInProvider } from '../../account/sign-in/auth-state.ts';
import { request } from './operation.ts';

/**
 * `submitAccountFields` requires a generation next to the fields, so a caller must keep the number
 * that belongs to the form it shows. `cancelSignIn` answers nothing, so the state after it has to
 * come from `getState` or the event.
 */
export const auth = {
  getState: request<() => AuthState>(0),
  sendEmailCode: request<(email: string) => AuthState>(1),
  submitAccountFields: request<(fields: AccountFields, generation: number) => AuthState>(2),
  submitEmailCode: request<(code: string) => AuthState>(1),
  resendEmailCode: request<() => AuthState>(0),
  signInProviders: request<() => SignInProvider[]>(0),
  signInWithBrowser: request<(provider: SignInProvider) => AuthState>(1),
  cancelSignIn: request<() => void>(0),
  signOut: request<() => AuthState>(0),
};
