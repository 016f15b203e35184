import { request } from './operation.ts';

/** What is written in the asking window and not said yet. Only its page can read it. */
export const drafts = {
  read: request<() => [place: string, draft: string][]>(0),
  /** What was being written in windows that have been closed since, where this one has kept nothing. */
  left: request<() => [place: string, draft: string][]>(0),
  /** The page goes on with one of those. */
  takeOver: request<(place: string, draft: string) => void>(2),
  /** None once it was sent or emptied. */
  keep: request<(place: string, draft: string | null) => void>(2),
  /** The answer to `onHandOver`. */
  handedOver: request<() => void>(0),
};
