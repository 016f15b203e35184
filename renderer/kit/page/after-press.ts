/**
 * Looks where the focus is once a press has been drawn, to lead it on. Keys that wait for the press are faster than any
 * timer, but some of what it changes comes only behind one: a form that is sent, an answer of a menu of the system.
 */
export function afterPress(look: () => void) {
  queueMicrotask(look);
  setTimeout(look);
}
