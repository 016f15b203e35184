import { request } from './operation.ts';

export const app = {
  openExternal: request<(link: string) => void>(1),
  openGuide: request<(path: string) => void>(1),
};
