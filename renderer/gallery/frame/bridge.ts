/**
 * A bridge without a core behind it. It is built from the same tables as the application's own, so a new
 * operation is there at once. What a specimen doesn't answer waits for ever, as on a very slow day.
 */
import { createBridgeObject } from '../../../main/bridge/preload/page-bridge.ts';
import { numberingRecords, packed, tellingChanges } from '../../../main/bridge/rows-crossing.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { PAGE_FACTS } from '../../../main/bridge/tables/page-facts.ts';
import { view } from './view.ts';

/** Answers by the path of their operation: "connectors.logo". */
export type Answers = Record<string, (...args: unknown[]) => unknown>;

export function bridgeWith(answers: Answers = {}): BridgeObject {
  const answered = new Map(Object.entries(answers));
  return createBridgeObject(
    {
      invoke: async (channel, ...args) => {
        const answer = answered.get(channel);
        return answer ? answer(...args) : new Promise(() => {});
      },
      on: () => {},
      sendSync: (fact) => (fact === PAGE_FACTS.language ? view.language : false),
    },
    [],
  );
}

/** What the core answers a window that has nothing of a list yet. */
export function wholeList<Row extends { id: string }>(rows: Row[]) {
  return packed(tellingChanges<Row>(numberingRecords())(rows), async () => {});
}

Object.defineProperty(window, 'noriva', { value: bridgeWith() });
