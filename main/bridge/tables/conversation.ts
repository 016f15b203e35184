import type { MovedOn } from '../../chat/current-conversation.ts';
import { request } from './operation.ts';

/** The conversation that the user is in, on any device. */
export const conversation = {
  select: request<(chatId: string) => void>(1),
  renew: request<(chatId: string, now: boolean) => MovedOn>(2),
  movedOn: request<(shownId?: string) => MovedOn>(1),
};
