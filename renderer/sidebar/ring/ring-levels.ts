/** How the ring's mark shows its charge. */
import { within } from '../../../main/base/values/within.ts';
import type { RingSettings } from '../../../main/dictation/ring-settings.ts';
import { clampPercent } from '../../kit/usage/ai-usage.ts';

export type BatteryTier = 'critical' | 'low' | 'ok';
export type GlyphLevel = 'none' | 'connecting' | 'off' | BatteryTier;

const CENTRE = 12;
const WEDGE_RADIUS = 18;
/** The ends of the ring's band, in degrees clockwise from twelve o'clock. */
const RING_FROM = 32.5;
const RING_TO = 327.5;

export function batteryTier(percent: number): BatteryTier {
  if (percent <= 10) return 'critical';
  return percent <= 20 ? 'low' : 'ok';
}

/** Finer towards the end, where it matters. */
export function batteryStep(percent: number): number {
  const charge = clampPercent(percent);
  const size = charge > 20 ? 10 : 5;
  return Math.ceil(charge / size) * size;
}

export function ringGlyphLevel(
  ring: Pick<RingSettings, 'enabled' | 'status' | 'reason' | 'battery'>,
): GlyphLevel {
  const { enabled, status, reason, battery } = ring;
  if (!enabled) return 'none';
  if (status === 'ready') return battery === undefined ? 'connecting' : batteryTier(battery);
  const isComing =
    ['connecting', 'preparing', 'reconnecting'].includes(status) || reason === 'awaiting_holder';
  return isComing ? 'connecting' : 'off';
}

/** Within it the band is lit. The first two steps are the waves', so it begins with the third. */
export function ringWedgePath(step: number): string {
  const angle = RING_FROM + (RING_TO - RING_FROM) * within(0, (step - 10) / 90, 1);
  const arc = `A${WEDGE_RADIUS} ${WEDGE_RADIUS} 0 ${angle > 180 ? 1 : 0} 1 ${pointAtAngle(angle, WEDGE_RADIUS)}`;
  return `M${CENTRE} ${CENTRE}L${CENTRE} ${CENTRE - WEDGE_RADIUS}${arc}Z`;
}

/** The band, open at the top, and the two waves in its opening. */
export const RING_MARK = {
  band: `M${pointAtAngle(RING_FROM + 9, 8.2)}A8.2 8.2 0 1 1 ${pointAtAngle(RING_TO - 9, 8.2)}`,
  inner: `M${pointAtAngle(-15, 6.9)}A6.9 6.9 0 0 1 ${pointAtAngle(15, 6.9)}`,
  outer: `M${pointAtAngle(-20, 9.9)}A9.9 9.9 0 0 1 ${pointAtAngle(20, 9.9)}`,
};

function pointAtAngle(degrees: number, radius: number): string {
  const angle = (degrees * Math.PI) / 180;
  return `${(CENTRE + radius * Math.sin(angle)).toFixed(2)} ${(CENTRE - radius * Math.cos(angle)).toFixed(2)}`;
}
