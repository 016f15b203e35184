import { z } from 'zod';
import { jwtClaims } from '../../../main/account/sign-in/session-jwt.ts';

/** How long a session token is good for: the application must renew it while it works. */
const LIFETIME_SECONDS = 60;

const Claims = z.object({ sub: z.string(), sid: z.string(), exp: z.number() });
export type SessionClaims = z.infer<typeof Claims>;

/** An unsigned JWT: nobody but the stand-in services trusts it. */
export function sessionToken(personId: string, sessionId: string, now: number): string {
  const issuedAt = Math.floor(now / 1000);
  const claims = { sub: personId, sid: sessionId, iat: issuedAt, exp: issuedAt + LIFETIME_SECONDS };
  return `${encoded({ alg: 'none', typ: 'JWT' })}.${encoded(claims)}.`;
}

export function readSessionToken(token: string): SessionClaims | undefined {
  return Claims.safeParse(jwtClaims(token)).data;
}

function encoded(part: object): string {
  return Buffer.from(JSON.stringify(part)).toString('base64url');
}
