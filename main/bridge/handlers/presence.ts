import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Presence = typeof IpcInvoke.presence;

export interface PresenceDeps {
  presence: ServiceOf<Presence>;
}

export function presenceHandlers({ presence }: PresenceDeps): Handlers<Presence> {
  return { idle: handle(() => presence.idle()) };
}
