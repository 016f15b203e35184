export const REPORT_MAX_LENGTH = 4000;
/** Of a screenshot's data address. */
export const MAX_SCREENSHOT_CHARS = 8_000_000;

export interface ProblemReport {
  message: string;
  /** A picture of the window as a JPEG data address. */
  screenshot: string | null;
}
