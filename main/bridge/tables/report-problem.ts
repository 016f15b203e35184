import type { ProblemReport } from '../../shell/sharing/problem-report.ts';
import { request } from './operation.ts';

export const reportProblem = {
  /** A picture of the asking window as a data address. */
  capture: request<() => string | null>(0),
  send: request<(report: ProblemReport) => void>(1),
};
