/**
 * The system's key store. Secrets are really encrypted, with a key that lies among the system's own files, so
 * that what the application writes to disk can be looked at for leaks.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isReady } from '../application/refusals.ts';
import { systemFolder } from './folders.ts';
import { system } from './system.ts';

const VERSION = Buffer.from('v10');
const IV_BYTES = 12;
const TAG_BYTES = 16;

let kept: Buffer | undefined;

function key(): Buffer {
  if (!isEncryptionAvailable()) throw new Error('The system has no key store to encrypt with yet.');
  kept ??= keyIn(join(systemFolder, 'key'));
  return kept;
}

function keyIn(file: string): Buffer {
  if (!existsSync(file)) writeFileSync(file, randomBytes(32), { mode: 0o600 });
  return readFileSync(file);
}

/** Windows opens its key store when the application is ready, and not before. */
function isEncryptionAvailable(): boolean {
  return isReady() && system.keyStore;
}

function encryptString(text: string): Buffer {
  const iv = randomBytes(IV_BYTES);
  const cipher = createCipheriv('aes-256-gcm', key(), iv);
  const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([VERSION, iv, cipher.getAuthTag(), sealed]);
}

function decryptString(encrypted: Buffer): string {
  const iv = encrypted.subarray(VERSION.length, VERSION.length + IV_BYTES);
  const tag = encrypted.subarray(VERSION.length + IV_BYTES, VERSION.length + IV_BYTES + TAG_BYTES);
  const decipher = createDecipheriv('aes-256-gcm', key(), iv, { authTagLength: TAG_BYTES }).setAuthTag(tag);
  const sealed = encrypted.subarray(VERSION.length + IV_BYTES + TAG_BYTES);
  return Buffer.concat([decipher.update(sealed), decipher.final()]).toString('utf8');
}

export const safeStorage = {
  isEncryptionAvailable,
  encryptString,
  decryptString,
} satisfies Partial<Electron.SafeStorage>;
