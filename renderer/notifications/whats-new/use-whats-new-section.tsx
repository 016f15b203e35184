/*
 * Supplies the news section of the bell and the sheet or panel opened from it. A single state
 * holds what is open, whether the user chose it or a popup claimed it. Announcements are kept by
 * key and looked up at each draw, and releases are kept whole. For popups, the first effect picks
 * a candidate and the second asks to mark it as seen; it opens if this window's claim succeeds and
 * nothing else is in the way.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Announcement, Release } from '../../../main/shell/news/whats-new.ts';
import { useApi } from '../../kit/api.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { t } from '../../kit/translator.ts';
import type { BellSection } from '../bell-section.ts';
import { NewsRow, NewsRows } from './news-rows.tsx';
import { useReleases } from './use-releases.ts';
import { WhatsNewPanel } from './whats-new-panel.tsx';
import { AnnouncementSheet } from './whats-new-sheet.tsx';

type Opened = { announcement: string } | { release: Release };

/**
 * A constant, because the popup effect depends on the list: a new empty array per draw would run
 * it each time.
 */
const NONE: readonly Announcement[] = [];

/** The news in the bell. An announcement that asks for it opens by itself, once for the account and in one window. */
export function useWhatsNewSection(announcements = NONE): BellSection {
  const [opened, open] = useState<Opened>();
  // Always as it stands now: it may have been seen, reworded or taken back meanwhile.
  const shown =
    opened && 'announcement' in opened
      ? announcements.find(({ key }) => key === opened.announcement)
      : undefined;
  const isGone = opened !== undefined && 'announcement' in opened && !shown;
  // Set while drawing, so React draws again at once with nothing open. Otherwise the vanished
  // announcement would still count as open and hold back all later popups.
  if (isGone) open(undefined);
  usePopup(announcements, opened !== undefined, (key) => open({ announcement: key }));

  const close = () => open(undefined);
  return {
    id: 'whats-new',
    news: announcements.some(({ seen }) => !seen),
    content: (closePopover) => {
      // The popover closes before the item opens, and the item lives in the layer, outside the
      // popover's content.
      const choose = (item: Opened) => () => {
        closePopover();
        open(item);
      };
      return (
        <NewsRows caption={t('ui.whats-new')}>
          {announcements.map((item) => (
            <NewsRow key={item.key} item={item} onOpen={choose({ announcement: item.key })} />
          ))}
          <ReleaseRows onOpen={(release) => choose({ release })()} />
        </NewsRows>
      );
    },
    layer: shown ? (
      <AnnouncementSheet announcement={shown} onClose={close} />
    ) : opened && 'release' in opened ? (
      <WhatsNewPanel item={opened.release} onClose={close} />
    ) : undefined,
  };
}

function ReleaseRows({ onOpen }: { onOpen: (release: Release) => void }) {
  const { status, data, reload } = useReleases();
  if (status === 'loading') return <Skeleton kind="text" />;
  // Judged by the data and not by the status, so releases that are there are listed in any case
  // but loading.
  if (!data) return <ErrorNotice message={t('ui.whats-new-failed')} onRetry={reload} />;
  return data.releases.map((release) => (
    <NewsRow key={release.version} item={release} onOpen={() => onOpen(release)} />
  ));
}

/** Whoever marks an announcement as seen first, over all windows, is the one to open it. */
function usePopup(announcements: readonly Announcement[], isBusy: boolean, open: (key: string) => void) {
  const { whatsNew } = useApi();
  const [claiming, claim] = useState<string>();
  // A ref, since a change to it needs no new draw.
  const tried = useRef(new Set<string>());

  useEffect(() => {
    // One claim at a time, and none while something is open. Closing it changes isBusy, which runs
    // the effect again for the next candidate.
    if (isBusy || claiming !== undefined) return;
    // Without a candidate this sets undefined, which is no change, and the effect rests.
    claim(announcements.find(({ key, popup, seen }) => popup && !seen && !tried.current.has(key))?.key);
  }, [announcements, isBusy, claiming]);

  /** By now it may have been taken back. */
  const settle = useEffectEvent((key: string, isOurs: boolean) => {
    // Frees the place in any case, so that after a lost claim the next announcement gets its turn.
    claim(undefined);
    if (isOurs && announcements.some((each) => each.key === key)) open(key);
  });

  useEffect(() => {
    if (claiming === undefined) return;
    // Noted before the request is sent. If the claim fails, the announcement may still be listed
    // as unseen, and without this note it would be picked again without end.
    tried.current.add(claiming);
    let isMounted = true;
    // A failed request counts as not ours, so nothing opens.
    whatsNew
      .markSeen(claiming)
      .catch(() => false)
      .then((isOurs) => isMounted && settle(claiming, isOurs));
    // An answer that arrives after the bell is gone, or after another claim has begun, is dropped.
    return () => {
      isMounted = false;
    };
  }, [whatsNew, claiming]);
}
