import { expect, test, vi } from 'vitest';
import { tracedConnect, withTracePropagation } from './trace-headers.ts';

const BACK_END = 'https://api.noriva.example';
const trace = () => ({ traceparent: '00-1-2-01' });

test('a trace goes on in the back end, and nowhere else', async () => {
  const send = vi.fn<typeof fetch>(async () => new Response());
  const traced = withTracePropagation(send, BACK_END, trace);
  const init = { method: 'POST', headers: { authorization: 'Bearer token' } };
  await traced(`${BACK_END}/users`, init);
  await traced('https://api.noriva.example.org/users', init);
  await withTracePropagation(send, BACK_END, () => ({}))(`${BACK_END}/users`, init);

  const [first, ...others] = send.mock.calls.map(([, sent]) => sent);
  expect(Object.fromEntries(new Headers(first?.headers))).toEqual({
    authorization: 'Bearer token',
    ...trace(),
  });
  expect(others).toEqual([init, init]);
});

test('a socket of the back end names the account', () => {
  const connect = vi.fn();
  tracedConnect(connect, trace)('wss://api.noriva.example/im/connect', 'token');
  expect(connect).toHaveBeenCalledWith('wss://api.noriva.example/im/connect', {
    headers: { Authorization: 'Bearer token', ...trace() },
  });
});
