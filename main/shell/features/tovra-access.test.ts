import { expect, test, vi } from 'vitest';
import { QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import { createTovraAccess } from './tovra-access.ts';

function companion() {
  const account = { generation: 1, isOn: true, pairingStatus: 'paired', enabled: true, reads: 0 };
  let failure: Error | undefined;
  const answer = async () => {
    account.reads += 1;
    if (failure) throw failure;
    return { pairingStatus: account.pairingStatus, enabled: account.enabled };
  };
  const onChange = vi.fn();
  const access = createTovraAccess({
    api: {
      getTovraIntegration: answer,
      setTovraEnabled(enabled) {
        account.enabled = enabled;
        return answer();
      },
    },
    enabled: () => account.isOn,
    generation: () => account.generation,
    onChange,
  });
  const fail = (next: Error | undefined) => {
    failure = next;
  };
  return { ...access, account, onChange, fail };
}

test('the state follows the pairing and the pause', async () => {
  const { state, refresh, setPaused, account, onChange } = companion();
  expect(state()).toBeUndefined();
  await Promise.all([refresh(), refresh()]);
  expect([state(), account.reads]).toEqual(['connected', 1]);
  await setPaused(true);
  expect(state()).toBe('paused');
  account.pairingStatus = 'none';
  await refresh();
  expect(state()).toBe('connect');
  await refresh();
  expect(onChange).toHaveBeenCalledTimes(3);
});

test('it is hidden while its feature is off, for another account, and when the back end says no', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { state, refresh, account, fail } = companion();
  await refresh();
  fail(new TypeError('fetch failed'));
  await refresh();
  expect(state()).toBe('connected');
  fail(new QuarroApiError(404));
  await refresh();
  expect(state()).toBeUndefined();

  fail(undefined);
  await refresh();
  account.generation = 2;
  expect(state()).toBeUndefined();
  await refresh();
  account.isOn = false;
  expect(state()).toBeUndefined();
  const { reads } = account;
  await refresh();
  expect(account.reads).toBe(reads);
});
