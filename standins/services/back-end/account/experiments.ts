/** Which features are switched on for an account, what is new, and its connection to Tovra. */
import type { Asked, Routes } from '../call.ts';

export const experimentsRoutes = {
  'GET /experiments': ({ account }) => ({
    flags: Object.fromEntries(Object.entries(account.flags).map(([key, value]) => [key, { value }])),
    whatsNew: account.announcements,
  }),
  'GET /tovra/integration': tovraOf,
  'PUT /tovra/integration': (call) => {
    call.account.tovra = { ...call.account.tovra, enabled: call.body.enabled };
    return tovraOf(call);
  },
} satisfies Partial<Routes>;

function tovraOf({ account }: Asked) {
  const { enabled, isPaired } = account.tovra;
  return { enabled, pairingStatus: isPaired ? 'paired' : 'not_paired' };
}
