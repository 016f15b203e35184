import { type RefObject, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { bridge } from '../../kit/bridge.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { motionAllowed } from '../../kit/look/motion.ts';
import { t } from '../../kit/translator.ts';
import { pumpkinColors } from './pumpkin-colors.ts';
import { drawSplash, type Landing, SPLASH_END, SPLASH_EXIT, splashLook } from './splash-frames.ts';
import { splashPlaying } from './splash-playing.ts';
import styles from './thanksgiving-splash.module.css';
import { useThanksgiving } from './use-thanksgiving.ts';

const FIRST_WAIT = 0.4;
/** A frame that was held up doesn't jump. */
const LONGEST_STEP = 0.1;
const MAX_PIXEL_RATIO = 2;

/** Whoever signs in again later in the run has had it. */
let isSettled = false;

/** A greeting over the first window of a run, once: whether it plays is settled when it is first drawn. */
export function ThanksgivingSplash() {
  const isSeason = useThanksgiving();
  const [playing, setPlaying] = useState(() => !isSettled && isSeason && motionAllowed() && bridge.firstPage);
  useEffect(() => {
    isSettled = true;
  }, []);
  return playing ? <Splash onEnd={() => setPlaying(false)} /> : null;
}

function Splash({ onEnd }: { onEnd: () => void }) {
  const layer = useRef<HTMLDivElement>(null);
  const clock = useRef({ time: 0, wait: FIRST_WAIT });
  usePlay(layer, clock, onEnd);

  function leave() {
    if (clock.current.time < SPLASH_EXIT) clock.current = { time: SPLASH_EXIT, wait: 0 };
  }

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it goes by itself
    <div ref={layer} className={styles.splash} onClick={leave}>
      <div className={styles.ground} data-part="ground">
        <span className={styles.chip} data-part="chip">
          <i />
          {t('app.thanksgiving-chip')}
        </span>
        <div className={styles.words} data-part="words">
          <strong>
            <Icon name="norivaRing" />
            Noriva
          </strong>
          <p>{t('app.thanksgiving-line')}</p>
        </div>
      </div>
      <canvas />
    </div>,
    document.body,
  );
}

function usePlay(
  layer: RefObject<HTMLElement | null>,
  clock: RefObject<{ time: number; wait: number }>,
  onEnd: () => void,
) {
  const end = useRef(onEnd);
  end.current = onEnd;
  useEffect(() => {
    const element = layer.current;
    const canvas = element?.querySelector('canvas');
    const surface = canvas?.getContext('2d');
    if (!element || !canvas || !surface) return end.current();
    const colors = pumpkinColors();
    let last = performance.now();
    let frame = requestAnimationFrame(step);
    splashPlaying.set(true);

    function step(now: number) {
      const passed = Math.min(LONGEST_STEP, Math.max(0, now - last) / 1000);
      last = now;
      const { time, wait } = clock.current;
      clock.current =
        wait > 0 ? { time, wait: wait - passed } : { time: Math.min(SPLASH_END, time + passed), wait };
      draw();
      if (clock.current.time >= SPLASH_END) end.current();
      else frame = requestAnimationFrame(step);
    }

    function draw() {
      if (!element || !canvas || !surface) return;
      const { time } = clock.current;
      const { clientWidth: width, clientHeight: height } = canvas;
      const ratio = Math.min(MAX_PIXEL_RATIO, devicePixelRatio || 1);
      if (canvas.width !== Math.round(width * ratio)) canvas.width = Math.round(width * ratio);
      if (canvas.height !== Math.round(height * ratio)) canvas.height = Math.round(height * ratio);
      surface.setTransform(ratio, 0, 0, ratio, 0, 0);
      surface.clearRect(0, 0, width, height);
      show(element, time);
      drawSplash(surface, { time, width, height, colors, landing: findLanding() });
    }

    return () => {
      cancelAnimationFrame(frame);
      splashPlaying.set(false);
    };
  }, [layer, clock]);
}

function show(layer: HTMLElement, time: number) {
  const { ground, chip, words } = splashLook(time);
  const part = (name: string) => layer.querySelector<HTMLElement>(`[data-part="${name}"]`)?.style;
  part('ground')?.setProperty('--shown', String(ground));
  for (const [name, { opacity, offset }] of Object.entries({ chip, words })) {
    part(name)?.setProperty('opacity', String(opacity));
    part(name)?.setProperty('translate', `-50% ${offset}px`);
  }
}

/** The profile's picture, where the sidebar shows it. */
function findLanding(): Landing | undefined {
  const box = document.querySelector('[data-splash-lands]')?.getBoundingClientRect();
  return box && box.width > 0 ? { right: box.right, bottom: box.bottom } : undefined;
}
