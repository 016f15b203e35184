import { createErrand } from '../../kit/sessions/waiting-errand.ts';

/** To name a speaker, by their number. */
export const { give: focusSpeaker, useWaiting: useWaitingSpeaker, take: takeSpeaker } = createErrand();
