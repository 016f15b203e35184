/**
 * The core's side of the page bridge. One handler answers each request of the table: the sender is checked
 * first, then the arguments, and only then a service is called. What fails reaches the page as its text alone.
 */
import type { Handlers, PageRequest, ServiceOf } from './handler.ts';
import { authHandlers } from './handlers/auth.ts';
import type { IpcInvoke } from './tables/requests.ts';

/** Every service that a page may reach. */
export interface PageServices {
  isTrustedSender: (frameUrl: string) => boolean;
  auth: ServiceOf<typeof IpcInvoke.auth>;
}

/** The platform's registry of requests: one listener for each channel. */
export interface RequestRegistry {
  handle: (channel: string, listener: (request: PageRequest, ...args: unknown[]) => unknown) => void;
}

export function registerIpcHandlers(registry: RequestRegistry, deps: PageServices): void {
  const handlers: Handlers<typeof IpcInvoke> = {
    auth: authHandlers(deps.auth),
  };

  function trusted(request: PageRequest): void {
    const frame = request.senderFrame;
    if (!frame || !deps.isTrustedSender(frame.url)) throw new Error('Untrusted sender.');
  }

  forEachRequest(handlers, (channel, answer) => {
    registry.handle(channel, (request, ...args) => {
      trusted(request);
      return answer(request, args);
    });
  });
}

type AnyHandler = (request: PageRequest, args: unknown[]) => unknown;

/** The handlers mirror the table, so a handler's place among them is the name of its channel. */
function forEachRequest(
  handlers: object,
  register: (channel: string, handler: AnyHandler) => void,
  path = '',
): void {
  for (const [name, entry] of Object.entries(handlers)) {
    const channel = path ? `${path}.${name}` : name;
    if (typeof entry === 'function') register(channel, (request, args) => entry(request, args));
    else forEachRequest(entry, register, channel);
  }
}
