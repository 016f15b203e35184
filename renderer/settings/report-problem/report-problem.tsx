import { createContext, type ReactNode, use, useCallback, useEffect, useRef, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { ReportProblemSheet } from './report-problem-sheet.tsx';
import type { ReportRequests } from './report-requests.ts';

const ReportProblemContext = createContext(() => {});

/** Opens the form. */
export const useReportProblem = () => use(ReportProblemContext);

/**
 * Lets people say what went wrong, from the Help menu and from wherever a page offers it. What they wrote stays
 * while the form is closed; the picture of the window is taken anew each time.
 */
export function ReportProblemProvider({
  requests,
  children,
}: {
  requests: ReportRequests;
  children: ReactNode;
}) {
  const { reportProblem } = useApi();
  const [form, setForm] = useState<{ screenshot: string | null }>();
  const [message, setMessage] = useState('');
  const busy = useRef(false);

  const open = useCallback(async () => {
    if (busy.current) return;
    busy.current = true;
    await nextPaint();
    setForm({ screenshot: await reportProblem.capture().catch(() => null) });
  }, [reportProblem]);

  function close() {
    busy.current = false;
    setForm(undefined);
  }

  useEffect(() => requests(open), [requests, open]);

  return (
    <ReportProblemContext value={open}>
      {children}
      {form && (
        <ReportProblemSheet
          screenshot={form.screenshot}
          message={message}
          onMessage={setMessage}
          onSent={() => setMessage('')}
          onClose={close}
        />
      )}
    </ReportProblemContext>
  );
}

/** The menu that the form was asked for in must be gone from the picture. */
async function nextPaint(): Promise<void> {
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
}
