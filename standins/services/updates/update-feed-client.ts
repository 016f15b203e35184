/**
 * The client of an installed application, reading the stand-in feed. It finds versions and compares them as any copy
 * does. What needs the system is played: an install only ends the application, which opens again as it was.
 */
import { createHash } from 'node:crypto';
import { AppUpdater, type ResolvedUpdateFileInfo } from 'electron-updater';
import type { Network } from '../../../main/base/network.ts';
import { UPDATE_FEED } from './update-feed.ts';

/**
 * The few things that the updater needs from the running application, handed in so that this
 * module doesn't import Electron's app itself.
 */
export interface InstalledApplication {
  version: string;
  userDataPath: string;
  quit: () => void;
  relaunch: () => void;
}

/**
 * Typed as the library's AppUpdater, so callers depend on its interface and not on the class
 * below.
 */
export function createUpdateFeedClient(
  application: InstalledApplication,
  fetch: Network['fetch'],
): AppUpdater {
  return new UpdateFeedClient(application, fetch);
}

type Download = Parameters<AppUpdater['doDownloadUpdate']>[0];

class UpdateFeedClient extends AppUpdater {
  readonly #application: InstalledApplication;
  readonly #fetch: Network['fetch'];

  constructor(application: InstalledApplication, fetch: Network['fetch']) {
    // Given an application of its own, the base class doesn't look for Electron's. It has to count
    // as packaged, because the updater skips the check for updates in one that isn't. The spread
    // adds version, userDataPath, quit and relaunch.
    super(null, {
      name: 'Noriva',
      isPackaged: true,
      appUpdateConfigPath: '',
      baseCachePath: application.userDataPath,
      whenReady: async () => {},
      onQuit() {},
      ...application,
    });
    this.#application = application;
    this.#fetch = fetch;
    // The base class makes no executor when it is handed an application, so this one must be in
    // place before the first check. Object.assign gets past the declared type, of which only
    // request is supplied.
    Object.assign(this, { httpExecutor: { request: (asked: Asked) => this.#readText(asked) } });
    this.setFeedURL({ provider: 'generic', url: UPDATE_FEED });
  }

  /**
   * The library expects the body as text and parses the version file from it. The protocol already
   * ends in a colon, so only the slashes are added.
   */
  async #readText({ protocol, hostname, path, headers }: Asked): Promise<string> {
    return (await this.#get(`${protocol}//${hostname}${path}`, headers)).text();
  }

  async #get(address: string, headers: Record<string, string>): Promise<Response> {
    const response = await this.#fetch(address, { headers });
    // A fetch also resolves for a 401 or 404, whose body would otherwise be read as a release or
    // an installer.
    if (!response.ok) throw new Error(`The update feed answered ${response.status}.`);
    return response;
  }

  /**
   * Streams the installer through a hash and counts its bytes, but writes nothing to disk. Only
   * the first file that the feed resolves to is fetched, and of the request headers only the
   * authorization goes along.
   */
  protected override async doDownloadUpdate({ updateInfoAndProvider, requestHeaders }: Download) {
    const { info, provider } = updateInfoAndProvider;
    const [installer]: ResolvedUpdateFileInfo[] = provider.resolveFiles(info);
    if (!installer) throw new Error('The update feed names no installer.');
    const headers = { authorization: String(requestHeaders.Authorization) };
    const { body } = await this.#get(installer.url.href, headers);

    const digest = createHash('sha512');
    // Without a size in the feed, dividing by 1 keeps the percentage a number. With 400,000 bytes,
    // a first chunk of 100,000 reports 25.
    const total = installer.info.size ?? 1;
    let transferred = 0;
    for await (const chunk of body ?? []) {
      digest.update(chunk);
      transferred += chunk.length;
      const percent = (100 * transferred) / total;
      this.emit('download-progress', { total, transferred, percent, delta: chunk.length, bytesPerSecond: 0 });
    }
    // Can only be compared once the stream has ended, and comes before the dispatch, so a damaged
    // installer is never announced as downloaded.
    if (digest.digest('base64') !== installer.info.sha512) throw new Error('The installer arrived damaged.');
    // The path within the feed's address stands in for a file; nothing exists there on disk.
    this.dispatchUpdateDownloaded({ ...info, downloadedFile: installer.url.pathname });
    return { updateFile: installer.url.pathname };
  }

  override quitAndInstall(_isSilent?: boolean, runsAfter?: boolean): void {
    // Must come before quitting: relaunch only arranges for a new start once the application has
    // exited, and doesn't end it.
    if (runsAfter) this.#application.relaunch();
    this.#application.quit();
  }
}

/** A request as the client describes it. */
interface Asked {
  protocol: string;
  hostname: string;
  path: string;
  headers: Record<string, string>;
}
