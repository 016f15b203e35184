/** The names of the items and threads that a text mentions. */
import { entryOf } from '../../../main/base/values/stored-values.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { Labels } from '../../../main/conversation/message/composition.ts';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import {
  nameReferences,
  namesAnything,
  nameThreads,
  threadsIn,
} from '../../../main/conversation/message/reference-tokens.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { referenceCaption } from './captions.ts';

type Library = Pick<BridgeObject['library'], 'getTodoItself' | 'getSession' | 'listFiles'>;

/** Something is always answered: what can't be read goes by its kind. */
export function referenceName(api: { library: Library }, reference: ItemReference): Promise<string> {
  return referenceNamer(api)(reference);
}

/** Names several references: the list of files, which alone has their names, is read once for all of them. */
export function referenceNamer({ library }: { library: Library }) {
  let files: ReturnType<Library['listFiles']> | undefined;

  async function titleOf({ kind, id }: ItemReference): Promise<string | undefined> {
    if (kind === 'todo') return (await library.getTodoItself(id)).item.title;
    if (kind === 'session') return (await library.getSession(id)).session.title;
    files ??= library.listFiles();
    return (await files).find((file) => file.id === id)?.name;
  }

  return async (reference: ItemReference): Promise<string> =>
    (await titleOf(reference).catch(() => undefined)) || referenceCaption(reference);
}

/** The text as it leaves the application. Titles that are known already, by the items' ids, aren't read again. */
export async function withReferenceNames(
  api: { library: Library; agents: Pick<BridgeObject['agents'], 'listConversations'> },
  text: string,
  titles: Labels = {},
): Promise<string> {
  if (!namesAnything(text)) return text;
  const conversations = threadsIn(text).length > 0 ? await api.agents.listConversations() : [];
  const nameOf = referenceNamer(api);
  const withThreads = nameThreads(text, (thread) => {
    const conversation = conversations.find(({ sessionId }) => sessionId === thread);
    return conversation ? providerName(conversation.provider) : entryOf(titles, thread);
  });
  return nameReferences(withThreads, async (reference) => entryOf(titles, reference.id) || nameOf(reference));
}
