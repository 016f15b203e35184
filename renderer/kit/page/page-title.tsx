import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';

const PRODUCT = 'Noriva';

/** A view's word on what the window shows. A record, since two views may say the same. */
interface Report {
  title: string;
}

type ReportTitle = (change: (last: Report | undefined) => Report | undefined) => void;

export const TitleContext = createContext<ReportTitle>(() => {});

/** Names the window after what the view in front says that it shows. */
export function PageTitleProvider({ children }: { children: ReactNode }) {
  const [report, setReport] = useState<Report>();
  const title = report?.title;
  useEffect(() => {
    document.title = title || PRODUCT;
  }, [title]);
  return <TitleContext value={setReport}>{children}</TitleContext>;
}

export function usePageTitle(title: string | undefined) {
  const report = useContext(TitleContext);
  useEffect(() => {
    if (title === undefined) return;
    const own = { title };
    report(() => own);
    // A view that leaves slowly doesn't take the next one's title along.
    return () => report((last) => (last === own ? undefined : last));
  }, [report, title]);
}
