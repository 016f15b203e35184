/** Finds and starts the program that shows previews and the share sheet on Windows. */
import { type Installation, type LineProgram, programAt, startLineProgram } from '../../base/line-program.ts';

export type PreviewProgram = Pick<LineProgram, 'write' | 'onLine' | 'onEnd' | 'kill'>;

export function previewEntry(installation: Installation): string | undefined {
  return programAt(installation, 'win-preview', 'NorivaPreview.exe');
}

export function launchPreview(path: string, log: (line: string) => void): PreviewProgram {
  return startLineProgram(path, (message) => log(`[preview] ${message}`));
}
