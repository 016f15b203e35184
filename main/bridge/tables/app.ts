import { request } from './operation.ts';

export const app = {
  openExternal: request<(link: string) => void>(1),
  openGuide: request<(path: string) => void>(1),
  /** Only pages hear from the system that the computer is in another zone. */
  setTimeZone: request<(zone: string) => void>(1),
};
