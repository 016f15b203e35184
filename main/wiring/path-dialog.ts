/** The system's dialog for files and folders that are there already, over the window in which the person works. */
import { dirname } from 'node:path';
import { type BrowserWindow, dialog, type OpenDialogOptions } from 'electron';

export function createPathDialog(window: () => BrowserWindow | undefined) {
  /** By the title of the dialog, where somebody chose last: by itself, each opens in Downloads every time. */
  const lastFolders = new Map<string, string>();

  return async function choosePaths(title: string, question: OpenDialogOptions): Promise<string[]> {
    const over = window();
    const options = { ...question, title, defaultPath: lastFolders.get(title) };
    const { canceled, filePaths } = await (over
      ? dialog.showOpenDialog(over, options)
      : dialog.showOpenDialog(options));
    const [first] = filePaths;
    if (canceled || first === undefined) return [];
    lastFolders.set(title, question.properties?.includes('openDirectory') ? first : dirname(first));
    return filePaths;
  };
}
