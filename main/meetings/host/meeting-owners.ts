import { createRecordFile, type RecordFile } from '../../base/record-file.ts';

/** A text for each meeting: the account that recorded it, or how far its upload has come. */
export function createMeetingOwners(path: string): RecordFile<string> {
  return createRecordFile(path, (value) => typeof value === 'string');
}
