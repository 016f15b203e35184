import type { Releases } from '../../shell/news/whats-new.ts';
import { request } from './operation.ts';

export const whatsNew = {
  get: request<() => Releases>(0),
  /** True for the one caller that marked it. */
  markSeen: request<(key: string) => boolean>(1),
};
