import { createRecordFile, type RecordFile } from '../../base/record-file.ts';

/**
 * A text for each meeting: the account that recorded it, or how far its upload has come. A recording whose owner is lost
 * never goes up.
 */
export function createMeetingOwners(path: string): RecordFile<string> {
  return createRecordFile(path, (value) => typeof value === 'string', { durable: true });
}
