/** The application's notifications on the screen, each held so that it can be taken back when it says nothing new. */
import { schedule } from '../../base/schedule.ts';

export interface BannerCopy {
  title: string;
  body: string;
}

export type TakeBack = () => void;

/** Shows a banner that opens something; with a conversation, reading that takes it back. */
export type PostBanner = (copy: BannerCopy, open: () => void, conversationId?: string) => TakeBack;

/** One notification of the system. */
export interface Banner {
  on(event: 'click', listener: () => void): unknown;
  on(event: 'close', listener: (details?: { reason?: string }) => void): unknown;
  on(event: 'show', listener: () => void): unknown;
  /** The system refuses it. */
  on(event: 'failed', listener: () => void): unknown;
  show(): void;
  close(): void;
}

export interface BannerPosterDeps {
  make: (copy: BannerCopy) => Banner;
  /** Told whether the system has shown a banner or refused it. */
  delivered: (shown: boolean) => void;
}

export interface BannerPoster {
  post: PostBanner;
  /** The conversation was read, here or elsewhere. */
  close: (conversationId: string) => void;
  /** For a sign-out: they quote the account's conversations, and lead there. */
  closeAll: () => void;
}

const AGAIN_MS = 5_000;
const TRIES = 12;

export function createBannerPoster({ make, delivered }: BannerPosterDeps): BannerPoster {
  const held = new Map<Banner, string | undefined>();

  function takeBack(banner: Banner): void {
    if (held.delete(banner)) banner.close();
  }

  return {
    post(copy, open, conversationId) {
      const banner = make(copy);
      let triesLeft = TRIES;
      held.set(banner, conversationId);
      banner.on('click', () => {
        held.delete(banner);
        open();
      });
      banner.on('close', (details) => {
        // One whose time is over isn't gone: Windows has moved it to its Action Center.
        if (details?.reason !== 'timedOut') held.delete(banner);
      });
      banner.on('show', () => delivered(true));
      banner.on('failed', () => {
        delivered(false);
        triesLeft -= 1;
        // A Mac also refuses what comes while it still asks the person whether they want notifications.
        if (triesLeft > 0) schedule(() => held.has(banner) && banner.show(), AGAIN_MS);
        else held.delete(banner);
      });
      banner.show();
      return () => takeBack(banner);
    },
    close(conversationId) {
      for (const [banner, about] of [...held]) if (about === conversationId) takeBack(banner);
    },
    closeAll() {
      for (const banner of [...held.keys()]) takeBack(banner);
    },
  };
}
