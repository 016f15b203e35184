/** Measures how the application is used, from its start to its very end, also past a quit that is called off. */
import { app, powerMonitor } from 'electron';
import { schedule } from '../../base/schedule.ts';
import { createActiveUsage } from '../../shell/analytics/active-usage.ts';
import type { Analytics } from '../../shell/analytics/analytics.ts';
import {
  createUsageSampler,
  type UsageSampler,
  type UsageSamplerDeps,
} from '../../shell/analytics/usage-sampler.ts';

export interface UsageSurroundings
  extends Pick<UsageSamplerDeps, 'generation' | 'accountId' | 'inFront' | 'signInChanged'> {
  analytics: Pick<Analytics, 'capture'>;
}

export function wireUsage({ analytics, ...whose }: UsageSurroundings): UsageSampler {
  const usage = createActiveUsage({
    emit(report, account) {
      const timestamp = Math.max(report.started_at_ms, report.ended_at_ms - 1);
      analytics.capture('app.active_usage', report, account, timestamp);
    },
    randomUUID: () => crypto.randomUUID(),
  });
  const sampler = createUsageSampler({
    ...whose,
    usage,
    idleSeconds: () => powerMonitor.getSystemIdleTime(),
    now: Date.now,
    monotonic: () => performance.now(),
    schedule,
  });
  powerMonitor.on('suspend', sampler.suspend);
  powerMonitor.on('lock-screen', sampler.suspend);
  powerMonitor.on('resume', sampler.resume);
  powerMonitor.on('unlock-screen', sampler.resume);
  void app.whenReady().then(sampler.start);
  return sampler;
}
