/** What is handed to an agent opens beside the page that it was handed from. */
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { flushRemoval } from '../../todos/attachments/held-removal.ts';
import { createHandOff, type HandedTodo } from '../../work/hand-off/hand-off.ts';
import { todoItem } from '../actions/opening.ts';
import type { Surroundings } from '../actions/surroundings.ts';
import { askedPlaces } from './asked-places.ts';

export type HandOffs = ReturnType<typeof createHandOffs>;

export function createHandOffs({ api, tab, state }: Surroundings) {
  const { askThread, forgetThread, nameThread } = askedPlaces(state);

  const handOff = createHandOff(api, (sessionId, payload) => {
    if ('file' in payload) tab.showConversationBeside(sessionId, payload.file, payload.file);
    if (!('todo' in payload)) return;
    nameThread(payload.todo.id, sessionId);
    tab.showConversationBeside(sessionId, todoItem(payload.todo));
  });

  return {
    async handTodo(provider: ConversationProvider, handed: HandedTodo): Promise<true> {
      askThread(handed.todo, provider);
      try {
        // The agent is not to find a file that the user has removed.
        await flushRemoval();
        return await handOff(provider, handed);
      } catch (error) {
        forgetThread(handed.todo.id);
        throw error;
      }
    },
  };
}
