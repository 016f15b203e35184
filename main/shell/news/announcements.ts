/**
 * Short news that the back end sends with the features of an account, and which of it the account has seen. An
 * announcement may open by itself: the first window that marks it as seen shows it, and no other does.
 */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { EnvironmentName } from '../../account/build-settings.ts';
import type { SessionOwner } from '../../account/sign-in/auth-state.ts';
import type { RecordFile } from '../../base/record-file.ts';
import {
  filledText,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  trimmedText,
} from '../../base/values/stored-values.ts';
import { DOCS_ORIGIN } from '../guide/guide-site.ts';
import { isDate, newestFirst, readHighlight } from './highlight.ts';
import type { Announcement } from './whats-new.ts';

/** Far more than are announced at any time. */
const MOST_SEEN = 500;

export interface AnnouncementsDeps {
  environment: EnvironmentName;
  /** The keys that each account has seen. */
  seen: RecordFile<string[]>;
  owner: () => Promise<SessionOwner | undefined>;
  generation: () => number;
  onChange: () => void;
}

/** What belongs to one sign-in. */
interface Scope {
  generation: number;
  account: string;
  announcements: Announcement[];
}

export function createAnnouncements({ environment, seen, owner, generation, onChange }: AnnouncementsDeps) {
  let scope: Scope | undefined;

  const current = () => (scope?.generation === generation() ? scope : undefined);
  const seenBy = (account: string) => seen.get(account) ?? [];

  return {
    items(): Announcement[] {
      const shown = current();
      if (!shown) return [];
      const keys = seenBy(shown.account);
      return shown.announcements.map((each) => ({ ...each, seen: keys.includes(each.key) }));
    },

    /** Takes what was read under that sign-in, unless it has ended meanwhile. */
    async update(payloads: StoredRecord, begun: number): Promise<void> {
      if (begun !== generation()) return;
      try {
        const userId = (await owner())?.userId;
        if (!userId || begun !== generation()) return;
        scope = {
          generation: begun,
          account: `${environment}:${userId}`,
          announcements: parseAnnouncements(payloads, DOCS_ORIGIN[environment]),
        };
        onChange();
      } catch (failure) {
        console.warn('[whats-new] could not apply announcements:', describeError(failure));
      }
    },

    /** True for the one caller that marked it. */
    markSeen(key: string): boolean {
      const shown = current();
      if (!shown?.announcements.some((each) => each.key === key)) return false;
      const keys = seenBy(shown.account);
      if (keys.includes(key)) return false;
      seen.update({ [shown.account]: [...keys, key].slice(-MOST_SEEN) });
      onChange();
      return true;
    },
  };
}

export function parseAnnouncements(payloads: StoredRecord, origin: string): Announcement[] {
  return newestFirst(
    Object.entries(payloads).flatMap(([key, payload]) => parseAnnouncement(key, payload, origin) ?? []),
  );
}

function parseAnnouncement(key: string, payload: unknown, origin: string): Announcement | undefined {
  const given = recordOf(payload);
  const { date, popup } = given;
  const title = filledText(given.title);
  if (!title || !isDate(date)) return undefined;
  const highlights = readAll(given.highlights, (each) =>
    readHighlight(each, (image) => picture(image, origin)),
  );
  const more = readAll(given.more, filledText);
  if (highlights.length === 0 && more.length === 0) return undefined;
  return present<Announcement>({
    key,
    date,
    title,
    popup: popup === true,
    url: onSite(filledText(given.url) ?? '/whats-new', origin),
    linkLabel: trimmedText(given.linkLabel),
    highlights,
    more,
    seen: false,
  });
}

function onSite(address: string, origin: string): string {
  return address.startsWith('/') ? origin + address : address;
}

/** Pictures come from the documentation only, of whichever environment. */
function picture(image: unknown, origin: string): string | null {
  const address = onSite(filledText(image) ?? '', origin);
  const from = URL.parse(address)?.origin ?? '';
  return Object.values(DOCS_ORIGIN).includes(from) ? address : null;
}
