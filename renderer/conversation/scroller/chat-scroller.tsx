/**
 * The frame of every conversation: one centred column of turns, with the composer floating over its lower edge. It
 * fills what is left of a flex column. Its children lie a turn's distance apart; so do the pieces of `composer`, closer.
 */
import { type ReactNode, useMemo } from 'react';
import { PreparePinRelease } from '../../composer/sending/pin-release.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { motionAllowed } from '../../kit/look/motion.ts';
import { t } from '../../kit/translator.ts';
import { AtEnd, RememberHistory } from './at-end.ts';
import styles from './chat-scroller.module.css';
import { useFollowing } from './use-following.ts';

interface ChatScrollerProps {
  children?: ReactNode;
  /** Trays, chain lines, requests and the composer itself. */
  composer?: ReactNode;
  /** Each change starts the view afresh, at the end. */
  resetKey?: unknown;
  /** A new message isn't given the top of the view: the view only follows the end. */
  follow?: boolean;
}

export function ChatScroller({ children, composer, resetKey, follow = false }: ChatScrollerProps) {
  const { refs, away, headForEnd, now, rememberHistory, preparePinRelease } = useFollowing(resetKey, follow);
  const end = useMemo(() => ({ shown: !away, now }), [away, now]);

  function toLatest() {
    const scroller = refs.scroller.current;
    headForEnd();
    scroller?.scrollTo({ top: scroller.scrollHeight, behavior: motionAllowed() ? 'smooth' : 'instant' });
  }

  return (
    <AtEnd value={end}>
      <RememberHistory value={rememberHistory}>
        <PreparePinRelease value={preparePinRelease}>
          <div className={styles.frame}>
            <div ref={refs.scroller} className={styles.scroller} data-chat-scroller>
              <div ref={refs.content} className={styles.turns}>
                {children}
              </div>
              <div ref={refs.spacer} className={styles.spacer} aria-hidden="true" />
            </div>
            <div ref={refs.area} className={styles.area} data-composer-area>
              {away && (
                <button
                  type="button"
                  className={styles.latest}
                  aria-label={t('chat.to-latest')}
                  title={t('chat.to-latest')}
                  data-raised
                  onClick={toLatest}
                >
                  <Icon name="chevronDown" />
                </button>
              )}
              <div className={styles.composer}>{composer}</div>
            </div>
          </div>
        </PreparePinRelease>
      </RememberHistory>
    </AtEnd>
  );
}
