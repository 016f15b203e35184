import { auth } from './auth.ts';

/** Every request a page may make, by family. The channel of an operation is its path: "auth.getState". */
export const IpcInvoke = { auth };
