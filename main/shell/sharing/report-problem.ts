/**
 * Problem reports: what the person writes, a picture of the window if they want to send one, and the last warnings
 * and errors. Nothing of it is kept here.
 */
import { pause, type Schedule, schedule as systemSchedule } from '../../base/schedule.ts';
import type { RecentErrors } from '../logs/recent-errors.ts';
import { scrubSecrets } from '../logs/scrub.ts';
import { MAX_SCREENSHOT_CHARS, type ProblemReport } from './problem-report.ts';
import type { Feedback, SendFeedback } from './send-feedback.ts';

/** The window may be reported just because it draws nothing any more. */
const SCREENSHOT_TIMEOUT_MS = 2000;
const SCREENSHOT_WIDTH = 1600;
const SCREENSHOT_QUALITY = 80;
const JPEG_ADDRESS = 'data:image/jpeg;base64,';
const JPEG_SIGNATURE = Buffer.from([0xff, 0xd8, 0xff]);
const NO_ERRORS = '(no recent warnings or errors)';

/** A picture as the system has it. */
export interface PagePicture {
  isEmpty: () => boolean;
  getSize: () => { width: number };
  resize: (size: { width: number }) => PagePicture;
  toJPEG: (quality: number) => Buffer;
}

export interface ReportProblemDeps {
  /** What a window shows. */
  capturePage: (windowId: number) => Promise<PagePicture | undefined>;
  sendFeedback: SendFeedback;
  version: string;
  /** The operating system with its version. */
  system: string;
  recentErrors: RecentErrors['text'];
  schedule?: Schedule;
}

export function createReportProblem(deps: ReportProblemDeps) {
  const { capturePage, sendFeedback, version, system, recentErrors, schedule = systemSchedule } = deps;
  return {
    /** A data address; nothing when there is no picture to be had. */
    async capture(windowId: number): Promise<string | null> {
      try {
        const picture = await Promise.race([capturePage(windowId), pause(schedule, SCREENSHOT_TIMEOUT_MS)]);
        if (!picture || picture.isEmpty()) return null;
        const isWide = picture.getSize().width > SCREENSHOT_WIDTH;
        const shown = isWide ? picture.resize({ width: SCREENSHOT_WIDTH }) : picture;
        return JPEG_ADDRESS + shown.toJPEG(SCREENSHOT_QUALITY).toString('base64');
      } catch (failure) {
        console.warn(
          '[report-problem] no screenshot:',
          failure instanceof Error ? failure.message : 'unknown',
        );
        return null;
      }
    },

    async send({ message, screenshot }: ProblemReport): Promise<void> {
      const attachments: Feedback['attachments'] = [
        { filename: 'recent-errors.txt', data: recentErrors() || NO_ERRORS, contentType: 'text/plain' },
      ];
      if (screenshot !== null) {
        attachments.unshift({
          filename: 'window.jpg',
          data: jpegBytes(screenshot),
          contentType: 'image/jpeg',
        });
      }
      await sendFeedback({ message: scrubSecrets(message.trim()), tags: { version, system }, attachments });
    },
  };
}

export function jpegBytes(address: string): Buffer<ArrayBuffer> {
  const isAddress = address.length <= MAX_SCREENSHOT_CHARS && address.startsWith(JPEG_ADDRESS);
  const bytes = Buffer.from(isAddress ? address.slice(JPEG_ADDRESS.length) : '', 'base64');
  if (!bytes.subarray(0, JPEG_SIGNATURE.length).equals(JPEG_SIGNATURE))
    throw new Error('Invalid screenshot.');
  return bytes;
}
