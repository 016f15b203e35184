/** The service that takes problem reports. It keeps them for a test to read. */
import { REPORT_PROJECT } from './report-project.ts';
import { createRouter, Refusal, type Router } from './server/router.ts';

export interface ReceivedReport {
  message: string;
  tags: unknown;
  /** By their names. */
  attachments: Map<string, File>;
}

export interface ProblemReports {
  router: Router;
  /** Oldest first. */
  reports: ReceivedReport[];
}

export function createProblemReports(): ProblemReports {
  const router = createRouter((status, detail) => Response.json(detail, { status }));
  const reports: ReceivedReport[] = [];

  router.route('POST', '/feedback', async (request) => {
    const form = await request.formData();
    if (form.get('key') !== REPORT_PROJECT.key) throw new Refusal(401, 'unknown_project');
    const files = form.getAll('attachments').filter((each) => each instanceof File);
    reports.push({
      message: String(form.get('message')),
      tags: JSON.parse(String(form.get('tags'))),
      attachments: new Map(files.map((file) => [file.name, file])),
    });
    return Response.json({ status: 'ok' });
  });

  return { router, reports };
}
