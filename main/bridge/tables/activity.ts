/*
 * Declares the one request by which a page hands over a recap picture, as PNG bytes with a name,
 * to be shared.
 */
import type { Anchor } from '../../shell/windows/window-records.ts';
import { request } from './operation.ts';

/**
 * The count of 3 includes the optional anchor. `undefined` is a possible answer beside the two
 * words, so callers must handle it as well.
 */
export const activity = {
  shareRecap: request<(png: Uint8Array, name: string, at?: Anchor) => 'copied' | 'saved' | undefined>(3),
};
