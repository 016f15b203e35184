import type { ColumnLayout } from '../../shell/windows/window-records.ts';
import { request } from './operation.ts';

/** The columns of the asking window. */
export const layout = {
  get: request<() => ColumnLayout>(0),
  set: request<(columns: ColumnLayout) => void>(1),
};
