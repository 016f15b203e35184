/*
 * Answers the experiments call from the account: each flag wrapped as a value, and the
 * announcements as news.
 */
import { features } from '../../../main/account/back-end/plan-and-features.ts';
import type { Serve } from './back-end.ts';

export function serveExperiments(serve: Serve): void {
  serve(features.getExperiments, ({ account }) => ({
    flags: Object.fromEntries(Object.entries(account.flags).map(([key, value]) => [key, { value }])),
    whatsNew: account.announcements,
  }));
}
