/**
 * The release notes that the documentation site publishes. The feed is written by hand and read by every version of
 * the application: an entry that can't be read costs nobody the others.
 */
import type { EnvironmentName } from '../../account/build-settings.ts';
import { filledText, isRecord, readAll, recordOf } from '../../base/values/stored-values.ts';
import { DOCS_ORIGIN } from '../guide/guide-site.ts';
import { isDate, newestFirst, readHighlight } from './highlight.ts';
import type { Highlight, Release, Releases } from './whats-new.ts';

const FEED_SCHEMA = 1;
const SHOWN_RELEASES = 3;
const FEED_TIMEOUT_MS = 15_000;

export interface WhatsNewDeps {
  environment: EnvironmentName;
  fetch: typeof fetch;
}

export function createWhatsNew({ environment, fetch }: WhatsNewDeps) {
  const origin = DOCS_ORIGIN[environment];
  return {
    async get(): Promise<Releases> {
      const response = await fetch(`${origin}/app/releases.json`, {
        headers: { accept: 'application/json' },
        signal: AbortSignal.timeout(FEED_TIMEOUT_MS),
      });
      if (!response.ok) throw new Error(`What's New feed ${response.status}`);
      const feed: unknown = await response.json();
      if (!isRecord(feed) || feed.schema !== FEED_SCHEMA || !Array.isArray(feed.releases)) {
        throw new Error("What's New feed has an unknown shape");
      }
      const releases = readAll(feed.releases, (entry) => parseRelease(entry, origin));
      return { releases: newestFirst(releases).slice(0, SHOWN_RELEASES) };
    },
  };
}

/** A release of the feed; nothing when the entry has nothing to show on a computer. */
export function parseRelease(entry: unknown, origin: string): Release | undefined {
  const { version: given, date, url, highlights: listed } = recordOf(entry);
  const version = filledText(given);
  if (!version || !isDate(date)) return undefined;
  const highlights = readAll(listed, (highlight) => shownHighlight(highlight, origin));
  const [first] = highlights;
  // Named by what it brings here: the feed's own names may speak of the phone.
  return first && { version, date, title: first.title, url: pageOf(version, url, origin), highlights };
}

/** What the computer has is listed as the Mac's, and is meant for Windows too. */
function shownHighlight(value: unknown, origin: string): Highlight | undefined {
  const { platforms } = recordOf(value);
  if (Array.isArray(platforms) && !platforms.includes('mac')) return undefined;
  return readHighlight(value, (image) => {
    const picture = filledText(image)?.startsWith('/') ? URL.parse(String(image), origin) : null;
    // "//elsewhere/picture.png" begins like a path, and is none.
    return picture?.origin === origin ? picture.href : null;
  });
}

function pageOf(version: string, url: unknown, origin: string): string {
  const given = filledText(url) && URL.parse(String(url), origin);
  return given ? given.href : `${origin}/whats-new#v${version.replaceAll('.', '-')}`;
}
