/**
 * The one owner of how the sidebar's threads are arranged, for every window. Sections and places are kept on this
 * computer; that a thread is pinned is kept with its session, so a move into or out of "Pinned" changes the pin first.
 */
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { RecordFile } from '../../base/record-file.ts';
import {
  applyThreadOrder,
  EMPTY_THREAD_ORDER,
  type ThreadOrder,
  type ThreadOrderChange,
} from './thread-order.ts';

export interface ThreadOrderDeps {
  accountId: () => Promise<string | undefined>;
  generation: () => number;
  /** By account. */
  orders: RecordFile<ThreadOrder>;
  pins: {
    set: (threadIds: string[], pinned: boolean) => Promise<unknown>;
    /** Those among them that are pinned. */
    pinned: (threadIds: string[]) => Promise<ReadonlySet<string>>;
  };
  onChange: (order: ThreadOrder) => void;
}

/** Gives the account that asked for a change, for as long as it is signed in. */
type Asker = () => Promise<string | undefined>;

type Placing = Extract<ThreadOrderChange, { ids: string[] }>;

export function createThreadOrder({ accountId, generation, orders, pins, onChange }: ThreadOrderDeps) {
  const inTurn = oneAtATime();
  /** Of each thread, the number of the change that was asked for last. */
  const lastAsked = new Map<string, number>();
  let asked = 0;

  const orderOf = (account: string | undefined) =>
    (account === undefined ? undefined : orders.get(account)) ?? EMPTY_THREAD_ORDER;

  function askerNow(): Asker {
    const begun = generation();
    const asking = accountId();
    // It is waited for only when the change has its turn.
    asking.catch(() => undefined);
    return async () => {
      const account = await asking;
      const isStill = account !== undefined && (await accountId()) === account && generation() === begun;
      return isStill ? account : undefined;
    };
  }

  function keep(account: string, change: ThreadOrderChange): ThreadOrder {
    const order = applyThreadOrder(orderOf(account), change);
    orders.update({ [account]: order });
    onChange(order);
    return order;
  }

  /** Moves those threads whose pins are as the change wants them, and then tells why others are not. */
  async function place(change: Placing, asker: Asker): Promise<ThreadOrder> {
    const pinned = change.kind === 'move' && change.pinned === true;
    const { ready, refusal } = await settlePins(change.ids, pinned, asker);
    const account = await asker();
    if (account === undefined) return EMPTY_THREAD_ORDER;
    // A new section is wanted for itself, also when its threads have been moved on before it was made.
    const isWanted = ready.length > 0 || (change.kind === 'create' && change.ids.length === 0);
    const order = isWanted ? keep(account, { ...change, ids: ready }) : orderOf(account);
    if (refusal) throw refusal.failure;
    return order;
  }

  async function settlePins(ids: string[], wanted: boolean, asker: Asker) {
    const areReady = async () => {
      const pinned = await pins.pinned(ids);
      return ids.filter((id) => pinned.has(id) === wanted);
    };
    const ready = await areReady();
    if (ready.length === ids.length || !(await asker())) return { ready };
    const others = ids.filter((id) => !ready.includes(id));
    const refusal = await pins.set(others, wanted).then(
      () => undefined,
      (failure: unknown) => ({ failure }),
    );
    return { ready: await areReady(), refusal };
  }

  async function run(change: ThreadOrderChange, number: number, asker: Asker): Promise<ThreadOrder> {
    const account = await asker();
    if (account === undefined) return EMPTY_THREAD_ORDER;
    if (!('ids' in change)) return keep(account, change);
    // What was moved again since is left to that later change.
    const ids = change.ids.filter((id) => lastAsked.get(id) === number);
    return place({ ...change, ids }, asker);
  }

  return {
    get: async () => orderOf(await accountId()),

    /** Answers the new order, or fails with what the library says of a pin that it refused to change. */
    async change(change: ThreadOrderChange): Promise<ThreadOrder> {
      asked += 1;
      const number = asked;
      const ids = 'ids' in change ? change.ids : [];
      for (const id of ids) lastAsked.set(id, number);
      const asker = askerNow();
      try {
        return await inTurn(() => run(change, number, asker));
      } finally {
        for (const id of ids) if (lastAsked.get(id) === number) lastAsked.delete(id);
      }
    },
  };
}
