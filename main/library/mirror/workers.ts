import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { isCurrent, type LibraryScope } from './scope.ts';

interface Workers<Item> {
  count: number;
  work: (item: Item) => Promise<unknown>;
  /** The words under which a failed item is logged. */
  complaint: string;
}

/** Works through items, a few at a time, until the sign-in ends. One that fails keeps no other from its turn. */
export async function workThrough<Item>(
  scope: LibraryScope,
  items: readonly Item[],
  { count, work, complaint }: Workers<Item>,
): Promise<void> {
  const queue = items.values();

  async function worker(): Promise<void> {
    for (const item of queue) {
      if (!isCurrent(scope)) return;
      await work(item).catch((failure) => console.error(complaint, describeError(failure)));
    }
  }

  await Promise.all(Array.from({ length: count }, worker));
}
