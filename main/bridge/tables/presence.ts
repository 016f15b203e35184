import { request } from './operation.ts';

export const presence = {
  idle: request<() => boolean>(0),
};
