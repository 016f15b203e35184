/** What a person sends out of the application: the picture of their days with it, and reports of problems. */
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app, ClipboardItem, clipboard, dialog, type SaveDialogOptions } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import { network } from '../../base/network.ts';
import type { RecentErrors } from '../../shell/logs/recent-errors.ts';
import { createRecapShare, type RecapShareDeps } from '../../shell/sharing/recap-share.ts';
import { createReportProblem } from '../../shell/sharing/report-problem.ts';
import { REPORT_PROJECT } from '../../shell/sharing/report-project.ts';
import { createFeedbackSender } from '../../shell/sharing/send-feedback.ts';
import type { MainWindows } from './wire-windows.ts';

export interface SharingSurroundings {
  platform: NodeJS.Platform;
  windows: Pick<MainWindows, 'windowOf'>;
  openMenu: RecapShareDeps['popup'];
  recentErrors: RecentErrors;
}

const SYSTEM_NAMES: Partial<Record<NodeJS.Platform, string>> = { darwin: 'macOS', win32: 'Windows' };

export function wireSharing({ platform, windows, openMenu, recentErrors }: SharingSurroundings) {
  const { windowOf } = windows;
  const recapShare = createRecapShare({
    platform,
    folder: join(tmpdir(), 'noriva-activity-share'),
    now: Date.now,
    copyImage: (png) => clipboard.write([new ClipboardItem({ 'image/png': pngOf(png) })]),
    async chooseSavePath(windowId, name) {
      const options: SaveDialogOptions = {
        title: t('activity.share.save-image'),
        defaultPath: join(app.getPath('downloads'), name),
        filters: [{ name: 'PNG', extensions: ['png'] }],
      };
      const window = windowOf(windowId)?.native;
      const { canceled, filePath } = await (window
        ? dialog.showSaveDialog(window, options)
        : dialog.showSaveDialog(options));
      return canceled ? undefined : filePath;
    },
    popup: openMenu,
  });

  const reportProblem = createReportProblem({
    capturePage: async (windowId) => windowOf(windowId)?.native.webContents.capturePage(),
    sendFeedback: createFeedbackSender({ ...REPORT_PROJECT, fetch: network.fetch }),
    version: app.getVersion(),
    system: `${SYSTEM_NAMES[platform] ?? platform} ${process.getSystemVersion()}`,
    recentErrors: recentErrors.text,
  });

  return { recapShare, reportProblem };
}

function pngOf(bytes: Uint8Array): Blob {
  return new Blob([new Uint8Array(bytes)], { type: 'image/png' });
}
