/**
 * Opening a file never runs it. For a script, a program or a shortcut the system's default application is the one
 * that executes it, and without the warning that a downloaded file gets. Such a file is shown in the file manager
 * instead, where running it is the person's own step.
 */
import type { Stats } from 'node:fs';
import { realpath, stat } from 'node:fs/promises';
import { pathToFileURL } from 'node:url';
import { extensionOf } from '../../conversation/files/file-kinds.ts';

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

/** Asked for "notes" or "plan.pdf ", in which it sees no type, Windows runs a namesake with one of these endings. */
const TRIED_BY_WINDOWS = ['pif', 'com', 'exe', 'bat', 'lnk', 'cmd'];

const RUN_BY_MACOS = new Set(
  `${RUN_ANYWHERE} app command tool terminal term workflow action scptd applescript scpt osax shortcut wflow pkg mpkg
  prefpane saver service mobileconfig fileloc inetloc webloc url afploc ftploc vncloc desktop appimage`.split(
    /\s+/,
  ),
);

const EXECUTABLE = 0o111;
/**
 * Disks without permissions, and agents that set them carelessly, make anything executable. These open by their type
 * all the same, whatever is installed.
 */
const KNOWN_TO_MACOS = new Set(
  `txt log md csv tsv json xml html htm rtf pdf doc docx xls xlsx ppt pptx zip png jpg jpeg gif webp svg bmp heic tif
  tiff mp3 m4a wav aac mp4 m4v mov`.split(/\s+/),
);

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
async function wouldRun(path: string, platform: NodeJS.Platform): Promise<boolean> {
  const real = await realpath(path).catch(() => path);
  const runs = platform === 'win32' ? runsOnWindows : runsOnMacos;
  return (await runs(path)) || runs(real);
}

async function runsOnWindows(path: string): Promise<boolean> {
  // Windows drops the dots and blanks at the end of a name, and the name of the file's own stream.
  const name = path.replace(/[. ]+$/, '').replace(/[. ]*::\$DATA$/i, '');
  if (RUN_BY_WINDOWS.has(extensionOf(name))) return true;
  const namesakes = await Promise.all(TRIED_BY_WINDOWS.map((extension) => fileAt(`${path}.${extension}`)));
  return namesakes.some(Boolean);
}

async function runsOnMacos(path: string): Promise<boolean> {
  const extension = extensionOf(path.replace(/\/$/, ''));
  if (RUN_BY_MACOS.has(extension)) return true;
  // Terminal runs an executable file whose name no application claims.
  const file = KNOWN_TO_MACOS.has(extension) ? undefined : await fileAt(path);
  return file?.isFile() === true && (file.mode & EXECUTABLE) !== 0;
}

function fileAt(path: string): Promise<Stats | undefined> {
  return stat(path).catch(() => undefined);
}
