import type { ColumnPrefs } from '../../shell/windows/window-records.ts';
import { request } from './operation.ts';

/** The columns of the asking window. */
export const layout = {
  get: request<() => ColumnPrefs>(0),
  set: request<(columns: ColumnPrefs) => void>(1),
};
