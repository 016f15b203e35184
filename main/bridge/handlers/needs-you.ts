import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type NeedsYou = typeof IpcInvoke.needsYou;

export interface NeedsYouDeps {
  needsYou: ServiceOf<NeedsYou>;
}

export function needsYouHandlers({ needsYou }: NeedsYouDeps): Handlers<NeedsYou> {
  return { get: handle(() => needsYou.get()), list: handle(() => needsYou.list()) };
}
