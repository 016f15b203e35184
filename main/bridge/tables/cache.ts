import { request } from './operation.ts';

/** Answers that a page keeps for its next opening. What comes back may be of an earlier version's shape. */
export const cache = {
  get: request<(key: string) => unknown>(1),
  put: request<(key: string, value: unknown) => void>(2),
};
