import { z } from 'zod';

const claims = z.record(z.string(), z.unknown());

/** What a session token says of itself. It is read for its owner and its end, never trusted as a proof. */
export function jwtClaims(jwt: string): Record<string, unknown> {
  try {
    return claims.parse(JSON.parse(Buffer.from(jwt.split('.')[1] ?? '', 'base64url').toString()));
  } catch {
    return {};
  }
}

/** When a session token ends, in milliseconds since the epoch. One that doesn't say has ended. */
export function jwtExpiresAt(jwt: string): number {
  const { exp } = jwtClaims(jwt);
  return Number.isFinite(exp) ? Number(exp) * 1000 : 0;
}

/** The id of the account that a session token speaks for. */
export function jwtAccountId(jwt: string): string | undefined {
  const { sub } = jwtClaims(jwt);
  return typeof sub === 'string' && sub !== '' ? sub : undefined;
}
