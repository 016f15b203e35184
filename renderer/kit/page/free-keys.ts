/** Which keys are free for what the window itself does with them. */
import { isWindows } from '../platform.ts';
import { isWriting } from './writing.ts';

/** On Windows the system turns the side buttons of a mouse into commands, which come as events of the core. */
export const SIDE_BUTTONS_ARE_COMMANDS = isWindows;

const LAYERS = '[role="menu"], [role="dialog"], [role="alertdialog"]';

/** Whether a menu or a dialog is open, other than one around `own`. What only fades away doesn't count. */
export function hasOpenLayer(own?: Element | null): boolean {
  return [...document.querySelectorAll(LAYERS)].some(
    (layer) => !layer.closest('[data-leaving]') && !(own && layer.contains(own)),
  );
}

export function escapeIsFree(event: KeyboardEvent, own?: Element | null): boolean {
  return (
    event.key === 'Escape' &&
    !event.defaultPrevented &&
    // In a field that holds text, Escape is the field's: the person may want to drop what they typed.
    !isWriting() &&
    !hasOpenLayer(own)
  );
}
