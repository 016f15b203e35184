/** What the ring's row says of its state, and the one thing that this state calls for. */
import type { RingAction, RingSettings } from '../../../main/dictation/ring-settings.ts';
import type { Tone } from '../../kit/feedback/dot.tsx';
import { RING_REASONS, ringDisplayState, ringReasonKey } from '../../kit/ring/ring-state.ts';
import { t } from '../../kit/translator.ts';

export type RingState = Pick<RingSettings, 'enabled' | 'status' | 'reason' | 'holderName'>;

export interface RingStanding {
  text: string;
  tone: Tone;
  /** It is on its way to a connection. */
  breathing: boolean;
  next?: { label: string; action: RingAction | 'set-up' };
}

export function ringStanding(ring: RingState): RingStanding {
  const breathing = ring.status === 'connecting' || ring.status === 'reconnecting';
  return { text: textOf(ring), tone: toneOf(ring), breathing, next: nextOf(ring) };
}

function textOf(ring: RingState): string {
  const { enabled, status, reason = '', holderName } = ring;
  if (!enabled) return t('dictation.ring.ui.not-set-up');
  if (status === 'ready') return t('dictation.ring.ui.connected');
  if (reason === 'another_computer' && holderName)
    return t('dictation.ring.ui.goes-to', { name: holderName });
  if (reason === 'awaiting_holder') return t('dictation.ring.status.connecting');
  if (holdsResult(ring) || (status === 'blocked' && RING_REASONS.has(reason)))
    return t(`dictation.settings.ring.reason.${ringReasonKey(ring)}`);
  return t(`dictation.ring.status.${reason === 'retry_timeout' ? 'timeout' : ringDisplayState(ring)}`);
}

function toneOf(ring: RingState): Tone {
  if (ring.enabled && ring.status === 'ready') return 'success';
  const isStuck = !waitsForHolder(ring) && (ring.status === 'blocked' || ring.status === 'paused');
  return holdsResult(ring) || isStuck ? 'danger' : 'idle';
}

function nextOf(ring: RingState): RingStanding['next'] {
  if (!ring.enabled) return { label: t('dictation.ring.ui.set-up'), action: 'set-up' };
  if (ring.reason === 'another_computer')
    return { label: t('dictation.ring.ui.use-here'), action: 'use-here' };
  if (holdsResult(ring)) return { label: t('dictation.ring.discard-receipt'), action: 'discard-receipt' };
  const isLost = !waitsForHolder(ring) && ['reconnecting', 'paused', 'blocked'].includes(ring.status);
  return isLost ? { label: t('dictation.ring.ui.reconnect'), action: 'retry' } : undefined;
}

function waitsForHolder({ reason }: RingState): boolean {
  return reason === 'another_computer' || reason === 'awaiting_holder';
}

function holdsResult({ enabled, status, reason }: RingState): boolean {
  return enabled && reason === 'busy_receipt' && (status === 'preparing' || status === 'paused');
}
