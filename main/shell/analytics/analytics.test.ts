import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { standInAddress } from '../../../standins/services/addresses.ts';
import { type Services, startServices } from '../../../standins/services/services.ts';
import { type Analytics, type AnalyticsOptions, startAnalytics } from './analytics.ts';
import { ANALYTICS_PROJECT } from './analytics-project.ts';

let services: Services;
beforeEach(async () => {
  services = await startServices();
  onTestFinished(services.stop);
});

function start(options: Partial<AnalyticsOptions> = {}): Analytics {
  return startAnalytics({
    ...ANALYTICS_PROJECT,
    common: { platform: 'desktop', app_version: '1.0.0' },
    fetch: (input, init) => fetch(standInAddress(String(input), services.origin), init),
    ...options,
  });
}

test('sends what an event may carry, for its account', async () => {
  const analytics = start();
  const spoken = { dictation_id: 'd1', outcome: 'inserted', text: 'Dear Jonas', platform: 'mine' };
  analytics.capture('desktop.dictation_completed', spoken, 'user_mika', Date.UTC(2026, 9, 5));
  analytics.capture('desktop.dictation_completed', { dictation_id: { nested: 1 } }, 'user_mika');
  analytics.capture('desktop.dictation_completed', spoken, undefined);
  await analytics.shutdown();
  const [dated, undated, ...others] = services.analytics.toSorted(({ timestamp }) => (timestamp ? -1 : 1));
  expect(dated).toMatchObject({
    event: 'desktop.dictation_completed',
    distinct_id: 'user_mika',
    timestamp: '2026-10-05T00:00:00.000Z',
    properties: { dictation_id: 'd1', outcome: 'inserted', platform: 'desktop', app_version: '1.0.0' },
  });
  expect(Object.keys(dated?.properties ?? {})).toHaveLength(4);
  expect(undated?.properties).toEqual({ platform: 'desktop', app_version: '1.0.0' });
  expect(others).toEqual([]);
});

test('loses an event that cannot be delivered without a word, and sends none without a project', async () => {
  services.disturb('POST /capture', 'cut');
  const analytics = start();
  analytics.capture('noriva_ai.request_failed', {}, 'user_mika');
  await analytics.shutdown();
  start({ key: undefined }).capture('noriva_ai.request_failed', {}, 'user_mika');
  await start({ key: undefined }).shutdown();
  expect(services.analytics).toEqual([]);
});
