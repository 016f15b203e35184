import type { FileReference } from '../conversation/message/handed-context.ts';

export type DeviceFile =
  { kind: 'path'; path: string } | { kind: 'pasted'; name: string; mime: string; bytes: Uint8Array };

export type SendFile = { kind: 'library'; fileId: string } | DeviceFile;

/** A file of an agent message; one that went up before needs no new upload. */
export type AgentSendFile = SendFile | { kind: 'sent'; file: FileReference };

export interface AttachedFiles {
  /** One for each file, in order. */
  ids: string[];
  /** The chat that they were put under. */
  sessionId: string;
}
