import { BrowserWindow } from 'electron';

/**
 * Windows tells only windows that the person logs out or the computer shuts down, and there may be none open. This
 * one is never seen and never has the focus.
 */
export function createSessionEndWindow(): BrowserWindow {
  return new BrowserWindow({
    width: 1,
    height: 1,
    show: false,
    skipTaskbar: true,
    focusable: false,
  });
}
