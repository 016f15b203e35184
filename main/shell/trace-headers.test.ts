import { expect, test, vi } from 'vitest';
import { tracedConnect, withTracePropagation } from './trace-headers.ts';

const BACK_END = 'https://api.noriva.example';
const trace = () => ({ traceparent: '00-1-2-01' });

test('a trace goes on in the back end, and nowhere else', async () => {
  const send = vi.fn(async () => new Response());
  const fetch = withTracePropagation(send, BACK_END, trace);
  const init = { method: 'POST', headers: { authorization: 'Bearer token' } };
  await fetch(`${BACK_END}/users`, init);
  await fetch('https://api.noriva.example.org/users', init);
  await withTracePropagation(send, BACK_END, () => ({}))(`${BACK_END}/users`, init);

  const [[, traced] = [], ...others]: [unknown?, RequestInit?][] = send.mock.calls;
  expect(Object.fromEntries(new Headers(traced?.headers))).toEqual({
    authorization: 'Bearer token',
    ...trace(),
  });
  expect(others.map(([, sent]) => sent)).toEqual([init, init]);
});

test('a socket of the back end names the account', () => {
  const connect = vi.fn();
  tracedConnect(connect, trace)('wss://api.noriva.example/im/connect', 'token');
  expect(connect).toHaveBeenCalledWith('wss://api.noriva.example/im/connect', {
    headers: { Authorization: 'Bearer token', ...trace() },
  });
});
