import { createErrand } from './waiting-errand.ts';

/** To hear the recording from a moment on, in milliseconds. */
export const { give: openAtMoment, useWaiting: useWaitingMoment, take: takeMoment } = createErrand();
