export interface ReportProject {
  /** Lets reports in and nothing out, so it is no secret. A build without one sends none. */
  key?: string;
  endpoint: string;
}

/** The service that takes this build's problem reports. */
export const REPORT_PROJECT: ReportProject = { endpoint: 'https://reports.noriva.example' };
