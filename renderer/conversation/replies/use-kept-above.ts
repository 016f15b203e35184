import { type RefObject, useEffect } from 'react';
import { scrollerOf } from '../../kit/page/scroller-of.ts';
import { messageElement, viewOf } from './jump-to-message.ts';

/** The reply bar makes the composer taller. Where that covers the message being answered, the feed gives way. */
export function useKeptAbove(bar: RefObject<HTMLElement | null>, messageId: string | undefined) {
  useEffect(() => {
    const composer = bar.current?.closest('form');
    if (!composer || messageId === undefined) return;
    // The first report comes once the composer has its new height.
    const observer = new ResizeObserver(() => {
      observer.disconnect();
      const message = messageElement(viewOf(composer), messageId);
      const feed = message && scrollerOf(message);
      if (!feed) return;
      const edge = Math.min(feed.getBoundingClientRect().bottom, composer.getBoundingClientRect().top);
      const covered = message.getBoundingClientRect().bottom - edge;
      if (covered > 0) feed.scrollTop += covered;
    });
    observer.observe(composer);
    return () => observer.disconnect();
  }, [bar, messageId]);
}
