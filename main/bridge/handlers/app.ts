/*
 * Opens links and guide pages for a window and takes in its time zone, refusing a bad argument
 * before the function concerned is called.
 */
import { isTimeZone } from '../../base/time-zone.ts';
import { fail, httpsUrl } from '../checks/values.ts';
import { type Handlers, handle, type Later } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type App = typeof IpcInvoke.app;

export interface AppDeps {
  /**
   * Receives what httpsUrl returned, not the window's raw value.
   */
  openExternal: (link: string) => Later<void>;
  /** Shows the default page for a path that is none of the guide's. */
  openGuide: (path: string) => Later<void>;
  /**
   * Called with zones that isTimeZone accepts.
   */
  setTimeZone: (zone: string) => Later<void>;
}

export function appHandlers({ openExternal, openGuide, setTimeZone }: AppDeps): Handlers<App> {
  return {
    openExternal: handle((link) => openExternal(httpsUrl(link))),
    openGuide: handle((path) => openGuide(typeof path === 'string' ? path : fail('link'))),
    setTimeZone: handle((zone) => setTimeZone(isTimeZone(zone) ? zone : fail('time zone'))),
  };
}
