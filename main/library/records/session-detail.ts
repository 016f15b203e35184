import type { FileReference } from '../../conversation/message/handed-context.ts';
import type { ChainState } from '../../conversation/message/message-chain.ts';
import type { OutgoingEcho } from '../../conversation/message-list/outgoing-echoes.ts';
import type { TranscriptPage } from '../transcript/transcript-turn.ts';
import type { ChatSession, LibrarySession } from './library-session.ts';
import type { ActiveTurn } from './noriva-turn.ts';

export type SessionDetail = RecordingDetail | ChatDetail;

export interface RecordingDetail {
  session: LibrarySession;
  notes: SessionNote[];
  /** The first page. */
  transcript: TranscriptPage;
  audioFileId?: string;
  attachments: FileReference[];
  /** How many are being deleted. */
  attachmentsDeleting: number;
}

/** Notes of a session; the summary is one of them. */
export interface SessionNote {
  id: string;
  name: string;
  isSummary: boolean;
  mimeType?: string;
  /** Absent until it is held; the file can be read by its id. */
  text?: string;
  resultVersion?: string;
  truncated: boolean;
}

/** A session's attachments read by themselves. */
export interface SessionAttachments {
  files: FileReference[];
  /** How many more are being deleted. */
  deleting: number;
}

export interface ChatDetail {
  session: ChatSession;
  notes: [];
  /** The newest page. */
  transcript: TranscriptPage;
  /** The last finished exchange, from which a next message is suggested. */
  lastTurn?: { id: string; lastUserMessage: string; reply: string };
  openTurn?: ActiveTurn;
  /** Turns that a newer one replaced before their end was seen. */
  endedTurns?: ActiveTurn[];
  chain?: ChainState;
  /** What this computer still holds for the chat, oldest first. */
  pending?: PendingMessage[];
  /** Messages to other conversations that are on their way. */
  sent?: OutgoingEcho[];
}

export interface PendingMessage {
  taskId: string;
  text: string;
  createdAt: string;
  failed: boolean;
  /** Goes again by itself when the connection is back. */
  goesAgain?: true;
  /** The back end won't take it, so it can be let go. */
  refused?: true;
}
