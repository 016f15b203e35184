/** The operating system's key store: it seals a short text so that only this user of this computer can read it. */
export interface SecureStorage {
  isEncryptionAvailable: () => boolean;
  encryptString: (text: string) => Buffer;
  /** Fails for bytes that were sealed elsewhere, and while the key store can't be reached. */
  decryptString: (sealed: Buffer) => string;
}
