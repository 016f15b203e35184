/**
 * Addresses that the back end signs for the storage of files. Whoever has one may use it for a while. They end with
 * the services that made them.
 */
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { Asked } from '../back-end/call.ts';

export const STORAGE = 'https://storage.noriva.example';

const READ_FOR_MS = 15 * 60 * 1000;
const secret = randomBytes(32);

export function readAddress({ person, now }: Asked, fileId: string): string {
  return signedAddress(`/files/${person.id}/${fileId}`, 'GET', now + READ_FOR_MS);
}

export function writeAddress({ person, now }: Asked, fileId: string, expiresInSeconds: number): string {
  return signedAddress(`/files/${person.id}/${fileId}`, 'PUT', now + expiresInSeconds * 1000);
}

/** An agent's output stands beside the other files of its folder: its address leads to all of them. */
export function outputAddress({ person, now }: Asked, path: string): string {
  const expires = String(now + READ_FOR_MS);
  const grant = `${person.id}.${expires}.${signature('outputs', person.id, expires)}`;
  return `${STORAGE}/outputs/content/${grant}/${path.split('/').map(encodeURIComponent).join('/')}`;
}

function signedAddress(path: string, method: string, expiresAt: number): string {
  const expires = String(expiresAt);
  return `${STORAGE}${path}?${new URLSearchParams({ expires, signature: signature(method, path, expires) })}`;
}

/** Whether it was the back end that signed this, and its time isn't over. */
export function isSigned(signedWith: string, expires: string, now: number, ...signed: string[]): boolean {
  const given = Buffer.from(signedWith);
  const right = Buffer.from(signature(...signed, expires));
  return Number(expires) > now && given.length === right.length && timingSafeEqual(given, right);
}

function signature(...signed: string[]): string {
  return createHmac('sha256', secret).update(signed.join('\n')).digest('base64url');
}
