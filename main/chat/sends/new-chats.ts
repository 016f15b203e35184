/**
 * Makes on the back end the chats that were begun here. The id chosen here is also the key of the request, so asking
 * again makes no second chat; the back end may still give it another id, which is remembered.
 */
import { t } from '../../../catalogs/app-language.ts';
import {
  isStatus,
  isTurnedDown,
  isUnanswered,
  refusalCode,
} from '../../account/back-end/quarro-api-error.ts';
import { AuthRequiredError } from '../../account/sign-in/sign-in-errors.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import { pause, type Schedule } from '../../base/schedule.ts';
import { ChatError } from '../chat-error.ts';
import { chatToMake } from './kept-messages.ts';

const CREATE_PAUSES_MS = [500, 1000, 2000, 4000, 8000];

export interface NewChatsDeps {
  /** Gives the chat's id. */
  createChatSession: (key: string, parent?: string, id?: string) => Promise<string>;
  onRenamed: (from: string, to: string) => void;
  outbox: () => Promise<LocalStore>;
  generation: () => number;
  schedule: Schedule;
}

export interface NewChats {
  /** The id that a chat has now. */
  chatOf: (chatId: string) => string;
  /** The back end's id of a chat that it has yet to make; nothing for a chat that needs no making. */
  make: (outbox: LocalStore, chatId: string) => Promise<string> | undefined;
  /** The back end's id of any chat, made first where that is still owed; none when it will never be made. */
  createSettled: (chatId: string) => Promise<string | undefined>;
}

export function createNewChats(deps: NewChatsDeps): NewChats {
  const { generation, schedule } = deps;
  const creations = new Map<string, Promise<string>>();
  const renames = new Map<string, string>();

  function make(outbox: LocalStore, chatId: string): Promise<string> | undefined {
    const owed = chatToMake(outbox, chatId);
    if (owed && !creations.has(chatId)) {
      creations.set(
        chatId,
        createChat(chatId, owed.body.parent).finally(() => creations.delete(chatId)),
      );
    }
    return creations.get(chatId);
  }

  async function createChat(chatId: string, parent: string | undefined): Promise<string> {
    const made = await askToMake(chatId, parent);
    if (made !== chatId) {
      renames.set(chatId, made);
      deps.onRenamed(chatId, made);
    }
    return made;
  }

  async function askToMake(chatId: string, parent: string | undefined): Promise<string> {
    const begun = generation();
    for (const wait of CREATE_PAUSES_MS) {
      try {
        return await deps.createChatSession(chatId, parent, chatId);
      } catch (failure) {
        if (!isUnanswered(failure) || generation() !== begun) throw failure;
      }
      await pause(schedule, wait);
      if (generation() !== begun) throw new ChatError(t('errors.signed-out'));
    }
    return deps.createChatSession(chatId, parent, chatId);
  }

  return {
    chatOf: (chatId) => renames.get(chatId) ?? chatId,
    make,
    async createSettled(chatId) {
      try {
        return (
          renames.get(chatId) ?? (await make(await deps.outbox(), chatId)) ?? renames.get(chatId) ?? chatId
        );
      } catch (failure) {
        if (refusedForGood(failure)) return undefined;
        throw failure;
      }
    },
  };
}

/** Unlike other writes, a chat that is refused as a conflict or as one too many won't be made later either. */
export function refusedForGood(failure: unknown): boolean {
  return isTurnedDown(failure) && !isStatus(failure, 401, 408, 425);
}

export function chatNotMade(failure: unknown): string {
  if (failure instanceof AuthRequiredError) return t('errors.sign-in-ended');
  const isLimit = refusalCode(failure) === 'LIMIT_EXCEEDED';
  return isLimit ? t('errors.limit') : t('errors.unreachable');
}
