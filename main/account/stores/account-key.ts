import type { SessionOwner } from '../sign-in/auth-state.ts';

/** What names an account's outbox: its user, or the sign-in alone until that has told who the user is. */
export function accountKey({ userId, sessionId }: SessionOwner): string {
  return userId ?? sessionKey(sessionId);
}

export function sessionKey(sessionId: string): string {
  return `session:${sessionId}`;
}
