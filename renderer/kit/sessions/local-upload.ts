/** A meeting whose recording is still going up is listed under an id of its own: it has no session yet. */
import type { LibrarySession, Processing } from '../../../main/library/records/library-session.ts';

const UPLOAD = 'upload:';

export const uploadRowId = (meetingId: string) => UPLOAD + meetingId;
export const isLocalUpload = (sessionId: string) => sessionId.startsWith(UPLOAD);

export function uploadFailureOf(
  recordings: readonly Pick<LibrarySession, 'id' | 'processing'>[],
  meetingId: string,
): Processing | undefined {
  const processing = recordings.find(({ id }) => id === uploadRowId(meetingId))?.processing;
  return processing?.stage === 'upload_failed' ? processing : undefined;
}
