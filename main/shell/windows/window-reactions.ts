/** What the rest of the application learns from a main window: that the person came to it, worked in it or left it. */
import type { BrowserWindow } from 'electron';
import { type Step, withoutWaiting } from '../../base/without-waiting.ts';
import type { MainWindow, SendPageEvent } from './main-window.ts';

export interface WindowReactionServices {
  signedIn: () => boolean;
  taskbarBadge: { add: (window: BrowserWindow) => void };
  experiments: { refresh: Step };
  needsYou: { refreshSettings: Step };
  agentsStatus: { refresh: Step };
  core: { refreshUsage: Step };
  dictation: { hostChosen: Step };
  liveMeeting: {
    /** Whether live text follows the account's language. */
    readLanguage: Step;
    /** Whether the person has the live meeting in front of them. */
    syncPageInFront: Step;
  };
  htmlSandbox: { closeWindow: (contentsId: number) => unknown };
  connectorAuthorization: { closeWindow: (contentsId: number) => unknown };
}

const run = withoutWaiting('[windows] a service could not follow a window:');

export function followWindow(
  window: MainWindow,
  services: WindowReactionServices,
  send: SendPageEvent,
): void {
  const { native, contentsId } = window;
  const syncPageInFront = () => run(services.liveMeeting.syncPageInFront);
  const leavePage = () => {
    run(() => services.htmlSandbox.closeWindow(contentsId));
    run(() => services.connectorAuthorization.closeWindow(contentsId));
  };

  services.taskbarBadge.add(native);
  native.webContents.on('before-mouse-event', (_event, { type }) => {
    if (type === 'mouseDown') run(services.dictation.hostChosen);
  });
  native.on('focus', () => {
    comeBack(services, send);
    syncPageInFront();
  });
  native.on('blur', syncPageInFront);
  native.on('minimize', syncPageInFront);
  window.onPageLeft(leavePage);
  window.onClosed(() => {
    syncPageInFront();
    leavePage();
  });
}

/** The person may have changed something elsewhere meanwhile: on the web, on the phone, in another application. */
function comeBack(services: WindowReactionServices, send: SendPageEvent): void {
  if (services.signedIn()) {
    run(services.experiments.refresh);
    run(services.agentsStatus.refresh);
  }
  run(services.core.refreshUsage);
  send('libraryChanged', { kind: 'settings' });
  run(services.needsYou.refreshSettings);
  run(services.liveMeeting.readLanguage);
}
