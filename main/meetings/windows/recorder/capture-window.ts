/**
 * The window of the capture page, which nobody ever sees. It has a partition of its own, since it alone may open the
 * microphone and capture the display, and it is never slowed down for being hidden.
 */
import { BrowserWindow, desktopCapturer, type Session } from 'electron';
import { CAPTURE_CHANNELS } from './capture-messages.ts';
import type { OpenCaptureWindow } from './capture-page.ts';
import { createMeetingRecorder, type MeetingRecorder, type RecorderDeps } from './meeting-recorder.ts';

/** Kept on the disk: the ids of microphones hang on a secret of the partition, and the chosen one is known by its id. */
const PARTITION = 'persist:noriva-meeting-capture';
const ALLOWED = ['media', 'display-capture'];

interface CaptureDocument {
  url: string;
  bridgeScript: string;
}

export function createCaptureRecorder(
  document: CaptureDocument,
  deps: Omit<RecorderDeps, 'openWindow'>,
): MeetingRecorder {
  return createMeetingRecorder({ ...deps, openWindow: captureWindowOf(document) });
}

function captureWindowOf({ url, bridgeScript }: CaptureDocument): OpenCaptureWindow {
  return ({ report, died }) => {
    const window = new BrowserWindow({
      width: 320,
      height: 240,
      show: false,
      skipTaskbar: true,
      webPreferences: {
        preload: bridgeScript,
        partition: PARTITION,
        sandbox: true,
        contextIsolation: true,
        nodeIntegration: false,
        backgroundThrottling: false,
      },
    });
    const page = window.webContents;
    page.setWindowOpenHandler(() => ({ action: 'deny' }));
    page.on('will-navigate', (event) => event.preventDefault());
    allowCapture(page.session);
    page.ipc.on(CAPTURE_CHANNELS.report, (_event, name, ...fields) => report(name, ...fields));
    page.on('render-process-gone', (_event, { reason }) => died(reason));
    // Quitting closes every window before the helper is told: its last command must not wait for an answer.
    window.on('closed', () => died('closed'));

    return {
      loaded: window.loadURL(url),
      sendCommand: (command) => page.send(CAPTURE_CHANNELS.command, command),
      // A copy of its own: a view would take the whole of the memory that it looks into along.
      sendSystemAudio: (frame) => page.send(CAPTURE_CHANNELS.systemAudio, new Uint8Array(frame)),
      activate: () => page.executeJavaScript('undefined', true),
      destroy() {
        if (!window.isDestroyed()) window.destroy();
      },
    };
  };
}

function allowCapture(session: Session): void {
  session.setPermissionCheckHandler((_page, permission) => ALLOWED.includes(permission));
  session.setPermissionRequestHandler((_page, permission, answer) => answer(ALLOWED.includes(permission)));
  // The computer's sound comes only together with a picture, which the page drops at once.
  session.setDisplayMediaRequestHandler(async (_request, answer) => {
    const screens = desktopCapturer.getSources({ types: ['screen'], thumbnailSize: { width: 0, height: 0 } });
    const [video] = await screens.catch(() => []);
    // Only null refuses: an answer without the picture that was asked for throws.
    answer(video ? { video, audio: 'loopback' } : null);
  });
}
