/** What is reported of how a session is read. */
import { useEffect, useState } from 'react';
import { useProductReporter } from '../../kit/data/product-reporter.ts';

export type DetailTab = 'notes' | 'transcript' | 'follow-ups';

const SURFACES = { notes: 'notes', transcript: 'chat', 'follow-ups': 'follow_ups' } as const;

/** Reports the visit, and answers how to report a tab that the user picked. */
export function useDetailReports(session_id: string): (tab: DetailTab) => void {
  const report = useProductReporter();
  const [detail_visit_id] = useState(() => crypto.randomUUID());
  useEffect(() => {
    report({ event: 'recording.detail_viewed', properties: { session_id, detail_visit_id } });
  }, [report, session_id, detail_visit_id]);
  return (tab) =>
    report({
      event: 'session_detail.tab_selected',
      properties: { session_id, surface: SURFACES[tab], source: 'tab_bar' },
    });
}
