import { fileURLToPath } from 'node:url';

/** Where the system's own pages are loaded from: a page server while they are being developed, else files. */
export type PageLocation = { kind: 'url'; url: string } | { kind: 'file'; path: string };

/** Whether a frame shows the main window's page, which alone may make requests. */
export function createSenderCheck(location: PageLocation): (frameUrl: string) => boolean {
  return (frameUrl) => {
    const url = URL.parse(frameUrl);
    if (!url) return false;
    if (location.kind === 'url') return url.origin === new URL(location.url).origin;
    return url.protocol === 'file:' && pathOf(url) === withCapitalDrive(location.path);
  };
}

function pathOf(url: URL): string | undefined {
  try {
    return withCapitalDrive(fileURLToPath(url));
  } catch {
    return undefined;
  }
}

/** The browser writes a drive's letter so, however the application was started. */
function withCapitalDrive(path: string): string {
  return path.replace(/^\/?[a-z]:/, (drive) => drive.toUpperCase());
}
