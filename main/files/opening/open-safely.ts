/**
 * Opening a file never runs it. For a script, a program or a shortcut the system's default application is the one
 * that executes it, and without the warning that a downloaded file gets. Such a file is shown in the file manager
 * instead, where running it is the person's own step.
 */
import { realpath, stat } from 'node:fs/promises';
import { pathToFileURL } from 'node:url';
import { extensionOf, fileKind } from '../../conversation/files/file-kinds.ts';

/** The platform's `shell`. */
export interface FileShell {
  /** Answers the system's words for a failure, and nothing but an empty text for success. */
  openPath: (path: string) => Promise<string>;
  openExternal: (address: string) => Promise<void>;
  showItemInFolder: (path: string) => void;
}

/** Run by an interpreter that registers itself for them wherever it is installed. */
const RUN_ANYWHERE = 'jar jnlp py pyc pyo pyw pyz pyzw sh bash zsh csh ksh tcsh pl tcl';

const RUN_BY_WINDOWS = new Set(
  `${RUN_ANYWHERE} exe com scr pif cpl msc bat cmd js jse vb vbe vbs ws wsc wsf wsh sct hta chm hlp ps1 ps1xml ps2
  psc1 psc2 psd1 psm1 rb rbw ahk au3 lnk url website scf shb shs inf ins isp reg msi msp mst msu msix msixbundle appx
  appxbundle appinstaller application appref-ms xbap gadget diagcab settingcontent-ms library-ms search-ms
  searchconnector-ms theme themepack deskthemepack rdp wsb xll vsto`.split(/\s+/),
);

const RUN_BY_MACOS = new Set(
  `${RUN_ANYWHERE} app command tool terminal term workflow action scptd applescript scpt osax shortcut wflow pkg mpkg
  prefpane saver service mobileconfig fileloc inetloc webloc url afploc ftploc vncloc desktop appimage`.split(
    /\s+/,
  ),
);

const EXECUTABLE = 0o111;
/** What disks without permissions, and agents that set them carelessly, hold: it opens by its type all the same. */
const PLAIN_TEXT = ['txt', 'log'];

/** The same shell, with an `openPath` that runs nothing. */
export function openSafely(
  shell: Pick<FileShell, 'openPath' | 'showItemInFolder'>,
  platform: NodeJS.Platform,
): FileShell['openPath'] {
  return async (path) => {
    if (!(await wouldRun(path, platform))) return shell.openPath(path);
    shell.showItemInFolder(path);
    return '';
  };
}

/** The system treats a file's address as it treats the file, whatever the button said. */
export function browseSafely(
  shell: Pick<FileShell, 'openExternal' | 'showItemInFolder'>,
  platform: NodeJS.Platform,
): (path: string) => Promise<void> {
  return async (path) => {
    if (await wouldRun(path, platform)) shell.showItemInFolder(path);
    else await shell.openExternal(pathToFileURL(path).href);
  };
}

/** A link opens as what it leads to. */
export async function wouldRun(path: string, platform: NodeJS.Platform): Promise<boolean> {
  const real = await realpath(path).catch(() => path);
  if (platform === 'win32') return [path, real].some((each) => RUN_BY_WINDOWS.has(windowsExtension(each)));
  if ([path, real].some((each) => RUN_BY_MACOS.has(extensionOf(each.replace(/\/$/, ''))))) return true;
  // Terminal runs an executable file whose name no application claims.
  if (fileKind(real) !== 'default' || PLAIN_TEXT.includes(extensionOf(real))) return false;
  const file = await stat(real).catch(() => undefined);
  return file?.isFile() === true && (file.mode & EXECUTABLE) !== 0;
}

/** Windows drops the dots and blanks at the end of a name, and the name of the file's own stream. */
function windowsExtension(path: string): string {
  return extensionOf(path.replace(/::\$DATA$/i, '').replace(/[. ]+$/, ''));
}
