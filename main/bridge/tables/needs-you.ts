import type { NeedsYouItem } from '../../shell/attention/needs-you-item.ts';
import { request } from './operation.ts';

export const needsYou = {
  /** How many there are. */
  get: request<() => number>(0),
  list: request<() => NeedsYouItem[]>(0),
};
