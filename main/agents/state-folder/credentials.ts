/** What ties this computer to an account. The daemon writes it; the core only reads. */
import { join } from 'node:path';
import { filledText, isRecord, present, recordOf } from '../../base/values/stored-values.ts';
import { readStateFile } from './state-folder.ts';

export interface Pairing {
  deviceId?: string;
  deviceName?: string;
  apiBaseUrl?: string;
}

const readCredentials = (stateDir: string) => readStateFile(join(stateDir, 'credentials.json'));

export async function readPairing(stateDir: string): Promise<Pairing | undefined> {
  const credentials = await readCredentials(stateDir);
  if (!isRecord(credentials)) return undefined;
  return present<Pairing>({
    deviceId: filledText(credentials.deviceId),
    deviceName: filledText(credentials.deviceName),
    apiBaseUrl: filledText(credentials.apiBaseUrl),
  });
}

export async function readDeviceToken(stateDir: string): Promise<string | undefined> {
  return filledText(recordOf(await readCredentials(stateDir)).deviceToken);
}

export function sameApi(one: string | undefined, other: string | undefined): boolean {
  const bare = (url: string) => url.replace(/\/+$/, '');
  return one !== undefined && other !== undefined && bare(one) === bare(other);
}

/** A pairing with another deployment of the back end counts as none. */
export function isPairedWith(pairing: Pairing | undefined, apiUrl: string): boolean {
  return pairing?.deviceId !== undefined && sameApi(pairing.apiBaseUrl, apiUrl);
}
