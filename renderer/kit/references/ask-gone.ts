/** A long chat has hundreds of pills, and each asks whether its item is still there. They ask the library together. */
import { inBatches } from '../../../main/base/values/batches.ts';
import { UUID_IN_ANY_CASE } from '../../../main/base/values/ids.ts';
import { MAX_BATCH } from '../../../main/bridge/limits.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';

type Library = Pick<BridgeObject['library'], 'gone'>;

interface Question {
  about: Map<string, ItemReference>;
  gone: Promise<Set<string>>;
}

const gathering = new WeakMap<Library, Question>();

export function keyOf({ kind, id }: ItemReference): string {
  return `${kind}:${id}`;
}

/** Asks which of the items were deleted. */
export async function askGone(
  library: Library,
  references: readonly ItemReference[],
): Promise<ItemReference[]> {
  const question = gathering.get(library) ?? newQuestion(library);
  // Anybody can type a token, and one with a made-up id would have the whole question refused.
  const asked = references
    .filter(({ id }) => UUID_IN_ANY_CASE.test(id))
    .map(({ kind, id }) => ({ kind, id }));
  for (const reference of asked) question.about.set(keyOf(reference), reference);
  const gone = await question.gone;
  return asked.filter((reference) => gone.has(keyOf(reference)));
}

function newQuestion(library: Library): Question {
  const about = new Map<string, ItemReference>();
  const gone = Promise.resolve().then(async () => {
    gathering.delete(library);
    const answers = await Promise.all(
      inBatches([...about.values()], MAX_BATCH).map((batch) => library.gone(batch)),
    );
    return new Set(answers.flat().map(keyOf));
  });
  const question = { about, gone };
  gathering.set(library, question);
  return question;
}
