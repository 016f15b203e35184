import { createListeners } from '../../../main/base/listeners.ts';

/** Told when somebody is led to a to-do from elsewhere: the page may be at it already, behind what they write. */
export const soughtTodo = createListeners<[]>();
