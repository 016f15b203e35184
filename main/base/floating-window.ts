/**
 * What Windows does to a window that floats over other applications and leaves them the keyboard, and what such a
 * window does about it. On a Mac the platform takes care of it all.
 */
import { type BrowserWindow, screen } from 'electron';
import { repeat } from './repeat.ts';
import { type Scheduled, schedule } from './schedule.ts';

const isOnWindows = (window: BrowserWindow) => 'hookWindowMessage' in window;

/** Each change also moves the keyboard, and decides about the taskbar: none is made twice. */
export function keyboardSwitch(window: BrowserWindow): (takesKeys: boolean) => void {
  let isOn = false;
  return (takesKeys) => {
    if (takesKeys === isOn) return;
    isOn = takesKeys;
    // The next window below gets the keyboard. Among those that stay on top that is never the person's own.
    const stepsDown = !takesKeys && isOnWindows(window);
    if (stepsDown) window.setAlwaysOnTop(false);
    window.setFocusable(takesKeys);
    if (stepsDown) window.setAlwaysOnTop(true, 'screen-saver');
    if (takesKeys) window.setSkipTaskbar(true);
  };
}

const LOOK_MS = 100;

/**
 * A window that doesn't take the mouse lets it through, and still has to know where the pointer is. Electron tells it,
 * but no longer once its page has loaded anew or the computer has slept: so it is told here, too.
 */
export function mouseSwitch(window: BrowserWindow): (takesMouse: boolean) => void {
  let looking: Scheduled | undefined;
  let last = '';

  function look(): void {
    if (window.isDestroyed()) {
      looking?.cancel();
      return;
    }
    const { x, y, isInside } = pointerOver(window);
    const place = isInside ? `${x} ${y}` : '';
    if (place && place !== last) window.webContents.sendInputEvent({ type: 'mouseMove', x, y });
    last = place;
  }

  return (takesMouse) => {
    window.setIgnoreMouseEvents(!takesMouse, { forward: true });
    looking?.cancel();
    looking = takesMouse || !isOnWindows(window) ? undefined : repeat(schedule, look, LOOK_MS);
  };
}

function pointerOver(window: BrowserWindow): { x: number; y: number; isInside: boolean } {
  const pointer = screen.getCursorScreenPoint();
  const bounds = window.getBounds();
  const [x, y] = [pointer.x - bounds.x, pointer.y - bounds.y];
  return { x, y, isInside: x >= 0 && y >= 0 && x < bounds.width && y < bounds.height };
}
