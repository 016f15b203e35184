import { EventEmitter } from 'node:events';
import type { Event } from 'electron';

/** An event as Electron hands it to listeners, who may refuse what it announces. */
export function createEvent<Details extends object>(details: Details): Event<Details> {
  let prevented = false;
  return {
    ...details,
    get defaultPrevented() {
      return prevented;
    },
    preventDefault() {
      prevented = true;
    },
  };
}

/** What the application as a whole reports; `app` is this emitter with its operations. */
export const applicationEvents = new EventEmitter();
