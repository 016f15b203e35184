import { createStore } from '../../kit/data/store.ts';

/** Whether the greeting plays: it draws the badge itself then. */
export const splashPlaying = createStore(false);
