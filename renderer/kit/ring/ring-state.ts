import type { TextKey } from '../../../catalogs/translator.ts';
import type { RingSettings } from '../../../main/dictation/ring-settings.ts';

type ReasonKey<Key = TextKey> = Key extends `dictation.settings.ring.reason.${infer Reason}` ? Reason : never;

/** Why a ring can't be used just now, by the code that it gave: the last part of the key of its text. */
export const RING_REASONS: ReadonlyMap<string, ReasonKey> = new Map<string, ReasonKey>([
  ['busy', 'busy'],
  ['rejected_3', 'busy'],
  ['busy_status', 'busy-status'],
  ['busy_recording', 'busy-recording'],
  ['busy_receipt', 'busy-receipt'],
  ['busy_handoff', 'busy-handoff'],
  ['busy_receiver', 'busy-receiver'],
  ['busy_configuration', 'busy-configuration'],
  ['busy_standby', 'busy-standby'],
  ['rejected_2', 'temporary'],
  ['rejected_4', 'temporary'],
  ['rejected_7', 'temporary'],
  ['rejected_9', 'temporary'],
  ['rejected_10', 'temporary'],
  ['rejected_11', 'temporary'],
  ['ownership_conflict', 'ownership'],
  ['rejected_8', 'ownership'],
  ['rejected_12', 'ownership'],
  ['unsupported', 'unsupported'],
  ['rejected_6', 'unsupported'],
  ['accessibility', 'accessibility'],
  ['permission_denied', 'bluetooth'],
  ['bluetooth_off', 'bluetooth'],
  ['helper_unavailable', 'helper'],
  ['recognizer_unavailable', 'recognizer'],
  ['authorization_expired', 'expired'],
  ['cleanup_failed', 'cleanup'],
  ['retry_timeout', 'retry-timeout'],
  ['not_found', 'not-found'],
  ['timeout', 'not-found'],
  ['ring_unbound', 'unbound'],
  ['bound_other_user', 'other-account'],
  ['server_unbound', 'server-unbound'],
  ['auth_failed', 'auth-failed'],
  ['auth_unavailable', 'auth-unavailable'],
  ['pairing_failed', 'pairing'],
  ['pairing_removed', 'pairing-removed'],
  ['another_computer', 'another-computer'],
  ['awaiting_holder', 'awaiting-holder'],
]);

type Ring = Pick<RingSettings, 'status' | 'reason'>;

export function ringReasonKey({ status, reason = '' }: Ring): ReasonKey {
  return RING_REASONS.get(reason) ?? (status === 'reconnecting' ? 'temporary' : 'failed');
}

/** A ring that prepares itself only because something else has it is said to be waiting. */
export function ringDisplayState({ status, reason }: Ring): RingSettings['status'] | 'waiting' {
  return status === 'preparing' && reason?.startsWith('busy_') ? 'waiting' : status;
}
