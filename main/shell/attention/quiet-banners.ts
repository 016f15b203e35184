/** No banner disturbs a meeting. What came meanwhile is told when it is over: one as it was, several in one. */
import { t } from '../../../catalogs/app-language.ts';
import type { BannerCopy, BannerPoster, PostBanner, TakeBack } from './banner-poster.ts';

export interface QuietBannersDeps extends BannerPoster {
  inMeeting: () => boolean;
  openNoriva: () => void;
}

interface HeldBanner {
  copy: BannerCopy;
  open: () => void;
  conversationId?: string;
  /** Once it is on the screen after all. */
  posted?: TakeBack;
}

export function createQuietBanners({ post, close, closeAll, inMeeting, openNoriva }: QuietBannersDeps) {
  let held: HeldBanner[] = [];

  const postQuietly: PostBanner = (copy, open, conversationId) => {
    if (!inMeeting()) return post(copy, open, conversationId);
    const banner: HeldBanner = { copy, open, conversationId };
    held.push(banner);
    return () => {
      held = held.filter((each) => each !== banner);
      banner.posted?.();
    };
  };

  return {
    post: postQuietly,

    close(conversationId: string): void {
      held = held.filter((banner) => banner.conversationId !== conversationId);
      close(conversationId);
    },

    closeAll(): void {
      held = [];
      closeAll();
    },

    /** For whenever the meeting may have ended. */
    release(): void {
      if (held.length === 0 || inMeeting()) return;
      const [first, ...others] = held;
      held = [];
      if (first && others.length === 0) {
        first.posted = post(first.copy, first.open, first.conversationId);
        return;
      }
      const body = t('notify.meeting-updates', { count: others.length + 1 });
      post({ title: 'Noriva', body }, openNoriva);
    },
  };
}
