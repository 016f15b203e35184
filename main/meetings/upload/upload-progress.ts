/** How far a meeting's upload has come. Each step is saved as it is done, so that no later attempt does it again. */
import type { RecordFile } from '../../base/record-file.ts';
import { recordOf } from '../../base/values/stored-values.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import type { MeetingEnd } from './meeting-end.ts';

export interface UploadProgress {
  /** The file record that was made for the recording. */
  fileId?: string;
  /** The file that has the bytes. */
  audioId?: string;
  session?: SessionRecord;
  end?: MeetingEnd;
  ended?: 'applied' | 'refused' | 'deleted';
  /** The transcription may have been asked for already. */
  transcribing?: true;
}

export interface KeptProgress {
  saved: Readonly<UploadProgress>;
  save: (step: UploadProgress) => void;
}

const run = withoutWaiting('[meeting] an upload goes on, though its progress could not be saved:');

/** How far uploads have come. On a full disk an upload is what makes room: it goes by what is in memory. */
export function keptProgress(file: RecordFile<string>, meetingId: string): KeptProgress {
  const saved = readProgress(file.get(meetingId));
  return {
    saved,
    save(step) {
      Object.assign(saved, step);
      run(() => file.set(meetingId, JSON.stringify(saved)));
    },
  };
}

/** A damaged entry must not keep a meeting back for ever: it begins again. */
function readProgress(text = '{}'): UploadProgress {
  try {
    return { ...recordOf(JSON.parse(text)) };
  } catch {
    return {};
  }
}
