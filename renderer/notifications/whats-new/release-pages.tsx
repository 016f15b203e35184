/*
 * Shows the highlights of a release or an announcement one page at a time. Wheel, arrow keys and
 * button all end in the same turn function, which keeps the page within range and notes the
 * direction for the styles. The button closes the whole on the last page, where the extra lines
 * and the link also appear.
 */
import { useEffect, useEffectEvent, useRef, useState, type WheelEvent } from 'react';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { SheetButtons } from '../../kit/layers/sheet.tsx';
import { t } from '../../kit/translator.ts';
import { type NewsItem, pagesOf } from './news-item.ts';
import { createPageSwipe } from './page-swipe.ts';
import styles from './release-pages.module.css';

interface ReleasePagesProps {
  item: NewsItem;
  onClose: () => void;
}

/** The highlights of one item, a page each. Arrows, a swipe and the button turn them. */
export function ReleasePages({ item, onClose }: ReleasePagesProps) {
  const pages = pagesOf(item);
  const last = pages.length - 1;
  // The position may lie past the end, so the clamped one below is what counts. At page index 3 of
  // 4, if the item shrinks to two pages, last is 1 and index 1 is shown.
  const [shown, show] = useState<{ at: number; direction?: 'forward' | 'back' }>({ at: 0 });
  // An announcement can lose pages while it is read.
  const at = Math.min(shown.at, last);
  const button = useRef<HTMLButtonElement>(null);
  // Puts the keyboard on the main button once, when the pages appear, without scrolling to it.
  useEffect(() => button.current?.focus({ preventScroll: true }), []);

  function turn(step: 1 | -1) {
    // At either end the step leads back to the same page and nothing is set. With three pages, a
    // step forward from index 2 gives min(2, 3) = 2.
    const next = Math.min(last, Math.max(0, at + step));
    if (next !== at) show({ at: next, direction: step > 0 ? 'forward' : 'back' });
  }
  useTurningKeys(turn);

  // React calls the function once and keeps the result. A new one for each draw would forget the
  // distance and that a page was already turned, and one long swipe could turn several.
  const [swipe] = useState(createPageSwipe);
  // Stops the timer of the last swipe when the pages go away.
  useEffect(() => swipe.end, [swipe]);

  function scroll({ nativeEvent }: WheelEvent) {
    // Undefined for most of a swipe: too short so far, mainly vertical, or already used for a
    // turn.
    const step = swipe.scroll(nativeEvent);
    if (step) turn(step);
  }

  const page = pages[at];
  if (!page) return null;
  return (
    <>
      <div className={styles.pages} onWheel={scroll}>
        <article key={at} data-direction={shown.direction}>
          {page.image && <img src={page.image} alt={page.alt ?? ''} draggable={false} />}
          <h3>{page.title}</h3>
          {page.body && <p>{page.body}</p>}
          {at === last && <More item={item} />}
        </article>
      </div>
      <SheetButtons>
        {pages.length > 1 && (
          <span
            className={styles.dots}
            role="img"
            aria-label={t('ui.page-of', { page: at + 1, pages: pages.length })}
          >
            {pages.map(({ title }, place) => (
              <span key={title} data-shown={place === at || undefined} />
            ))}
          </span>
        )}
        <Button ref={button} kind="primary" onClick={() => (at < last ? turn(1) : onClose())}>
          {t(at < last ? 'ui.next' : 'share.done')}
        </Button>
      </SheetButtons>
    </>
  );
}

function useTurningKeys(turn: (step: 1 | -1) => void) {
  // The listener is added once, yet has to call the turn of the latest draw. Bound directly, it
  // would keep the first position, and the right arrow would go to index 1 again and again.
  const turnNow = useEffectEvent(turn);
  useEffect(() => {
    const press = ({ key }: KeyboardEvent) => {
      if (key === 'ArrowRight') turnNow(1);
      if (key === 'ArrowLeft') turnNow(-1);
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}

/** What has no page of its own, and the way to all the rest. */
function More({ item }: { item: NewsItem }) {
  const { app } = useApi();
  // Only announcements have a key. A release falls back to no extra lines and the general link
  // text.
  const { more = [], linkLabel } = 'key' in item ? item : {};
  return (
    <>
      {more.length > 0 && (
        <ul>
          {more.map((line) => (
            <li key={line}>{line}</li>
          ))}
        </ul>
      )}
      <Button kind="link" onClick={() => app.openExternal(item.url).catch(() => {})}>
        {linkLabel ?? t('ui.whats-new-all')}
        <Icon name="arrowUpRight" />
      </Button>
    </>
  );
}
