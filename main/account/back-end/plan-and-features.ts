/** What the account pays for, and which features are switched on for it. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { get, put, whole } from './operation.ts';

export interface BillingOverview extends StoredRecord {
  subscription?: { planId?: string };
  plan?: StoredRecord & { id: string; limits?: { transcriptionMinutesPerMonth?: number } };
  usage: StoredRecord & {
    /** A negative limit is none. */
    aiChatMessages?: { used: number; limit: number };
    transcriptionMinutes?: { used: number };
    periodEnd?: string;
    aiUsage?: StoredRecord & { weekPercent: number; weekResetsAt: string };
    storageBytes: { used: number; limit: number; state: string };
  };
}

export interface CloudStorage {
  used: number;
  /** None when the plan has no limit. */
  limit: number | null;
  full: boolean;
}

export const billing = {
  getBillingOverview: get('/billing/user/overview', () => ({}), whole<BillingOverview>),
  getCloudStorage: get(
    '/billing/user/overview',
    () => ({}),
    ({ usage }: BillingOverview): CloudStorage => {
      const { used, limit, state } = usage.storageBytes;
      return { used, limit: limit < 0 ? null : limit, full: state === 'over_limit' };
    },
  ),
  getBillingManagementUrl: get(
    '/billing/user/management-url',
    () => ({}),
    whole<{ managementUrl?: string; action: string }>,
  ),
};

export const features = {
  getExperiments: get('/experiments', () => ({}), whole<StoredRecord>),
  getTovraIntegration: get('/tovra/integration', () => ({}), whole<StoredRecord>),
  setTovraEnabled: put(
    '/tovra/integration',
    (enabled: boolean) => ({ body: { enabled } }),
    whole<StoredRecord>,
  ),
};
