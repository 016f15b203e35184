/*
 * Draws still moments of the pumpkin greeting, each on its own canvas, and the badge beside the
 * avatar. The times are fixed in the list of specimens, so the frames can be compared side by side
 * without an animation running.
 */
import { useEffect, useRef } from 'react';
import { AccountAvatar } from '../kit/marks/account-avatar.tsx';
import { pumpkinColors } from '../sidebar/seasonal/pumpkin-colors.ts';
import { drawSplash } from '../sidebar/seasonal/splash-frames.ts';
import { ThanksgivingBadge } from '../sidebar/seasonal/thanksgiving-badge.tsx';
import type { Specimens } from './frame/groups.ts';

/**
 * In CSS pixels. With a sharpness of 2, the canvas holds 660 by 440 pixels behind a box of 330 by
 * 220.
 */
const SIZE = { width: 330, height: 220 };
const SHARPNESS = 2;

/** One moment of the greeting, with the picture on which it lands in the corner. */
function Moment({ time }: { time: number }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  // The canvas exists only after the commit, hence an effect.
  useEffect(() => {
    const surface = canvas.current?.getContext('2d');
    if (!surface) return;
    // Replaces the transform instead of multiplying it, so drawing again for another time doesn't
    // double the scale. The calls below then count in CSS pixels.
    surface.setTransform(SHARPNESS, 0, 0, SHARPNESS, 0, 0);
    surface.clearRect(0, 0, SIZE.width, SIZE.height);
    drawSplash(surface, { time, ...SIZE, colors: pumpkinColors(), landing: { right: 40, bottom: 200 } });
  }, [time]);
  return (
    <canvas
      ref={canvas}
      width={SIZE.width * SHARPNESS}
      height={SIZE.height * SHARPNESS}
      style={{ ...SIZE, border: '1px solid var(--line)', borderRadius: 8 }}
    />
  );
}

/**
 * Returns a component with the times bound to it. They serve as keys, so a list must not repeat
 * one.
 */
const moments = (times: number[]) => () => times.map((time) => <Moment key={time} time={time} />);

function Badge() {
  return (
    <span style={{ position: 'relative', display: 'inline-flex' }}>
      <AccountAvatar auth={undefined} />
      <ThanksgivingBadge />
    </span>
  );
}

export const specimens: Specimens = {
  'A pumpkin grows': moments([0.3, 0.7, 1.1, 1.8]),
  'It flies to the profile': moments([2, 2.15, 2.3, 2.5]),
  'And stays there': Badge,
};
