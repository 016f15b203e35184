/** Where a turn stands, as one line with at most two controls: from the turn, the time and its computer. */
import { formatElapsed } from '../../../../main/base/values/elapsed.ts';
import { instantOf } from '../../../../main/base/values/instants.ts';
import { onAny, onComputer } from '../../../kit/formats/device-wording.ts';
import { pausedLine } from '../../../kit/formats/time.ts';
import { t } from '../../../kit/translator.ts';
import { neverBegan, type ShownTurn, workName } from '../rules/shown-turn.ts';
import type { TurnControl } from './turn-controls.ts';
import { failureText, resendable } from './turn-failure.ts';

/** The computer that a turn runs on. */
export interface TurnDevice {
  name?: string;
  asleep?: boolean;
  /** The agent is at its usage limit there; until when isn't always known. */
  limit?: { resetsAt?: number };
  /** An ACP agent that comes with the product, and is signed in through it. */
  builtIn?: boolean;
}

export type TurnIndicator = 'idle' | 'warning' | 'pulse' | 'spinner' | 'danger';

export interface StatusLine {
  indicator: TurnIndicator;
  icon?: 'clock' | 'cloudOff' | 'moon' | 'check';
  text: string;
  detail?: string;
}

export interface TurnPresentation {
  /** A completed turn has none. */
  status?: StatusLine;
  control?: TurnControl;
  also?: TurnControl;
  /** Stands where a control was, once that has been done. */
  confirmed?: string;
}

/** `elsewhere` names its computer when that isn't this one; a `guest` answers a message that the user didn't write. */
export function presentTurn(
  turn: ShownTurn,
  now: number,
  elsewhere?: string,
  device?: TurnDevice,
  guest = false,
): TurnPresentation {
  switch (turn.status) {
    case 'completed':
      return {};
    case 'queued':
      return queued(turn, now);
    case 'offline':
      return { status: offlineLine(device?.name), control: 'cancel' };
    case 'running':
      return running(turn, now, device);
    case 'stopping':
      return { status: { indicator: 'spinner', text: t('agent.turn.stopping') } };
    case 'stopped':
      return { status: stoppedLine(turn) };
    case 'failed':
      if (turn.error?.code === 'usage_limit' && device)
        return limitPresentation(turn.reminder === true, now, device.limit);
      return {
        status: { indicator: 'danger', text: failureText(turn, workName(turn.provider), elsewhere) },
        control: wayOn(turn, elsewhere, device, guest),
      };
  }
}

export function limitPresentation(
  reminder: boolean,
  now: number,
  limit?: TurnDevice['limit'],
): TurnPresentation {
  const resetsAt = limit?.resetsAt;
  if (!limit || (resetsAt !== undefined && resetsAt <= now))
    return {
      status: { indicator: 'idle', icon: 'check', text: t('agent.limit.ready') },
      control: 'continue',
    };
  const { text, detail } = pausedLine(resetsAt, now);
  if (resetsAt === undefined) return { status: { indicator: 'idle', icon: 'clock', text } };
  const status: StatusLine = { indicator: 'idle', icon: 'clock', text, detail };
  return reminder ? { status, confirmed: t('agent.limit.reminder-set') } : { status, control: 'remind' };
}

export function elapsedOf({ startedAt }: Pick<ShownTurn, 'startedAt'>, now: number): string {
  return formatElapsed(now - (instantOf(startedAt) ?? now));
}

function queued({ wait }: ShownTurn, now: number): TurnPresentation {
  if (!wait) return { status: { indicator: 'idle', text: t('agent.turn.queued') }, control: 'cancel' };
  const status: StatusLine = { indicator: 'idle', icon: 'clock', ...pausedLine(wait.resetsAt, now) };
  return { status, control: 'try_now', also: 'cancel' };
}

function offlineLine(computer?: string): StatusLine {
  const text = computer ? t('work.waiting-for', { computer }) : t('work.waiting-computer');
  return { indicator: 'idle', icon: 'cloudOff', text, detail: t('agent.away.back') };
}

function running(turn: ShownTurn, now: number, device?: TurnDevice): TurnPresentation {
  if (turn.request)
    return { status: { indicator: 'warning', text: t('agent.turn.waiting-you') }, control: 'stop' };
  if (device?.asleep) {
    const text = onComputer(t('agent.away.asleep'), device.name);
    return { status: { indicator: 'idle', icon: 'moon', text, detail: t('agent.away.wakes') } };
  }
  const key = turn.provider === 'tovra' ? 'agent.turn.tovra-replying' : 'agent.turn.working';
  return { status: { indicator: 'pulse', text: t(key, { elapsed: elapsedOf(turn, now) }) } };
}

function stoppedLine(turn: ShownTurn): StatusLine {
  if (turn.stopConfirmed === false)
    return { indicator: 'warning', text: onAny(t('agent.turn.stop-unconfirmed')) };
  return { indicator: 'idle', text: t(neverBegan(turn) ? 'agent.turn.cancelled' : 'agent.turn.stopped') };
}

function wayOn(
  turn: ShownTurn,
  elsewhere: string | undefined,
  device: TurnDevice | undefined,
  guest: boolean,
): TurnControl | undefined {
  // An ACP agent that the user added is signed in outside the product.
  const signsInHere = !turn.provider.startsWith('acp:') || device?.builtIn;
  if (turn.error?.code === 'not_signed_in' && signsInHere) return elsewhere ? undefined : 'sign_in';
  if (guest || !resendable(turn)) return undefined;
  return turn.error?.code === 'workspace_not_found' ? 'choose_folder' : 'retry';
}
