import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';

/** Hears of each wish for the form, and answers how to stop that. */
export type ReportRequests = (listener: () => void) => () => void;

/** A window that was made for the form is asked as soon as it has loaded, which may be before anything is drawn. */
export function keepReportRequests(app: Pick<BridgeObject['app'], 'onReportProblem'>): ReportRequests {
  let isWanted = false;
  const keep = () => {
    isWanted = true;
  };
  let take = keep;
  app.onReportProblem(() => take());

  return (listener) => {
    take = listener;
    if (isWanted) listener();
    isWanted = false;
    return () => {
      take = keep;
    };
  };
}
