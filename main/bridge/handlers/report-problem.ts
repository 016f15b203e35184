import {
  MAX_SCREENSHOT_CHARS,
  type ProblemReport,
  REPORT_MAX_LENGTH,
} from '../../shell/sharing/problem-report.ts';
import { boundedString, fail, orNull, record } from '../checks/values.ts';
import { type Handlers, handle, handleFrom, type ServiceOf, type WindowServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type ReportProblem = typeof IpcInvoke.reportProblem;

export interface ReportProblemDeps {
  reportProblem: Pick<WindowServiceOf<ReportProblem>, 'capture'> & Pick<ServiceOf<ReportProblem>, 'send'>;
}

export function reportProblemHandlers({ reportProblem }: ReportProblemDeps): Handlers<ReportProblem> {
  return {
    capture: handleFrom((windowId) => reportProblem.capture(windowId)),
    send: handle((report) => reportProblem.send(problemReport(report))),
  };
}

function problemReport(value: unknown): ProblemReport {
  const report = record(value, 'report');
  const message = boundedString(report.message, REPORT_MAX_LENGTH, 'report');
  if (message.trim() === '') return fail('report');
  const screenshot = orNull((picture) => boundedString(picture, MAX_SCREENSHOT_CHARS, 'screenshot'));
  return { message, screenshot: screenshot(report.screenshot) };
}
