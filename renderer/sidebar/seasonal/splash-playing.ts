import { createStore } from '../../kit/data/store.ts';

/** While the greeting plays, it draws the badge itself. */
export const splashPlaying = createStore(false);
