/** The core as a page sees it, for tests that run without a browser. */
import { createBridgeObject } from '../../main/bridge/preload/page-bridge.ts';
import type { IpcEvent } from '../../main/bridge/tables/events.ts';
import type { PayloadOf } from '../../main/bridge/tables/operation.ts';

/** Answers by the path of their operation: "library.listTodos". One without an answer never settles. */
export type Answers = Record<string, (...args: never[]) => unknown>;

export function fakeBridge(answers: Answers = {}) {
  const listeners = new Map<string, (event: unknown, payload: unknown) => void>();
  const calls: [operation: string, ...args: unknown[]][] = [];
  const api = createBridgeObject(
    {
      invoke: async (channel, ...args) => {
        calls.push([channel, ...args]);
        const answer = answers[channel];
        return answer ? answer(...(args as never[])) : new Promise(() => {});
      },
      on: (channel, listener) => listeners.set(channel, listener),
      sendSync: () => false,
    },
    [],
  );

  return {
    api,
    calls,
    callsOf: (operation: string) => calls.filter(([name]) => name === operation).map(([, ...args]) => args),
    tell<Name extends keyof typeof IpcEvent>(event: Name, payload: PayloadOf<(typeof IpcEvent)[Name]>) {
      listeners.get(event)?.({}, payload);
    },
  };
}

/** Lets everything happen that waits for nothing but its turn. */
export async function settle() {
  await new Promise((resolve) => setTimeout(resolve, 0));
}

/** An answer that the test gives when it likes. */
export function later<Value>() {
  let answer: (value: Value) => void = () => {};
  let fail: (failure: unknown) => void = () => {};
  const promise = new Promise<Value>((resolve, reject) => {
    answer = resolve;
    fail = reject;
  });
  return { promise, answer, fail };
}
