import { isPairedWith, type Pairing } from '../../agents/state-folder/credentials.ts';

export interface MeetingDeviceDeps {
  /** The agent daemon runs, and passes reads of a meeting on. */
  answersHost: () => boolean;
  linesKept: () => boolean;
  /** This computer's id among the account's. */
  listedThisMac: () => string | undefined;
  account: () => Promise<string | undefined>;
  pairing: () => Promise<Pairing | undefined>;
  apiUrl: string;
}

/** This computer's id, while it can answer for the lines of the owner's meeting. Naming it keeps them here. */
export async function meetingDevice(owner: string, deps: MeetingDeviceDeps): Promise<string | undefined> {
  const listed = deps.answersHost() && deps.linesKept() ? deps.listedThisMac() : undefined;
  if (!listed || (await deps.account().catch(() => undefined)) !== owner) return undefined;
  const pairing = await deps.pairing();
  return pairing?.deviceId === listed && isPairedWith(pairing, deps.apiUrl) ? listed : undefined;
}
