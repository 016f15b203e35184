import type { SuggestionInput } from '../../chat/next-message.ts';
import { request } from './operation.ts';

export const suggestions = {
  nextMessage: request<(exchange: SuggestionInput) => string | null>(1),
};
