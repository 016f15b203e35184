/** Stands in for the module of this name, so that a development run can report problems. */
import type { ReportProject } from '../../main/shell/sharing/report-project.ts';

export const REPORT_PROJECT = {
  key: 'nrv_reports_of_development',
  endpoint: 'https://reports.noriva.example',
} satisfies ReportProject;
