import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { Library } from '../../library/library.ts';

/** Gives the chat's id. The same key makes one chat, however often it is used. */
export type CreateChat = (key: string, parent?: string, id?: string) => Promise<string>;

interface ChatCreationDeps {
  api: Pick<QuarroApi, 'createChatSession'>;
  library: Pick<Library, 'add'>;
  generation: () => number;
}

/** Makes chats on the back end, and lists each at once instead of with the next sync. */
export function chatCreation({ api, library, generation }: ChatCreationDeps): CreateChat {
  return async (key, parent, id) => {
    const begun = generation();
    const session = await api.createChatSession(key, parent, id);
    if (generation() !== begun) return session.id;
    await library
      .add(session, id)
      .catch((failure) => console.error('[library] could not add the new chat:', describeError(failure)));
    return session.id;
  };
}
