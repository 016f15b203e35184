import { PageNotice } from '../../kit/feedback/page-notice.tsx';
import type { ShareLinkControls } from './use-share-link.ts';

/** What came of sharing, once the panel that could say it is closed. */
export function ShareLinkNotice({ share }: { share: ShareLinkControls }) {
  const { open, problem, notice, dismiss } = share;
  if (problem && !open) return <PageNotice onClose={dismiss}>{problem}</PageNotice>;
  return notice ? <PageNotice>{notice}</PageNotice> : null;
}
