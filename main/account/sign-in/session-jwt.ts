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

/** For how many milliseconds a session token is good, where it says so. */
export function jwtLifetime(jwt: string): number | undefined {
  const { iat, exp } = jwtClaims(jwt);
  return Number.isFinite(iat) && Number.isFinite(exp) ? (Number(exp) - Number(iat)) * 1000 : undefined;
}

/** The id of the account that a session token speaks for. */
export function jwtAccountId(jwt: string): string | undefined {
  const { sub } = jwtClaims(jwt);
  return typeof sub === 'string' && sub !== '' ? sub : undefined;
}
