/**
 * Tells the back end which conversation this computer shows, one report after the other, and tells the windows when
 * the user has gone on in another one elsewhere. A pick that could not be reported stays pending, so that a window
 * doesn't jump back to a conversation that the user has just left.
 */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { failureOf } from '../../account/stores/outbox-writes.ts';
import type { Now } from '../../base/schedule.ts';
import { type ConversationActivity, type MovedOn, RENEW_EVERY_MS } from '../current-conversation.ts';
import { activeNow, NEW_CHAT, type RingTarget, readRingTarget, settleSelect } from './ring-target.ts';

export interface CurrentConversationDeps {
  api: Pick<QuarroApi, 'reportConversation' | 'getCurrentConversation'>;
  generation: () => number;
  deviceId: () => Promise<string>;
  /** Whether a window of this computer shows it. */
  isOnScreen: (sessionId: string) => boolean;
  onChange: () => void;
  now: Now;
}

export interface CurrentConversation {
  report: (activity: ConversationActivity) => void;
  /** Says that a window still shows the conversation, where that is due or asked for. */
  renew: (sessionId: string, sendNow: boolean) => Promise<MovedOn>;
  refresh: () => Promise<void>;
  /** Where a window that shows this conversation should go. */
  movedOn: (shownId?: string) => MovedOn;
  close: () => void;
}

/** All that is known under one sign-in. Whatever is under way keeps its own, so a late answer changes nothing. */
interface Known {
  generation: number;
  /** Absent until the first answer, which may itself be that there is no record. */
  answer?: { record: RingTarget | undefined; at: number };
  /** The first is on its way while the loop runs. */
  queue: ConversationActivity[];
  sending?: Promise<void>;
  renewedAt: number;
  /** The conversations that this computer wrote to since a window last said what it shows. */
  writtenTo: Set<string>;
  /** What that window shows. */
  shownLast?: string;
  /** When the back end took the newest pick of this computer, or message from it. */
  ownSetAt?: number;
  selection?: { report: ConversationActivity; at: number };
}

export function createCurrentConversation(deps: CurrentConversationDeps): CurrentConversation {
  const { api, generation, onChange, now } = deps;
  let held: Known | undefined;

  function fence(): Known {
    if (held?.generation !== generation()) {
      held = {
        generation: generation(),
        queue: [],
        renewedAt: Number.NEGATIVE_INFINITY,
        writtenTo: new Set(),
      };
    }
    return held;
  }

  const isCurrent = (known: Known) => known === held && known.generation === generation();

  function report(activity: ConversationActivity): void {
    const known = fence();
    if (activity.kind === 'message') known.writtenTo.add(activity.sessionId);
    if (activity.kind === 'shown') {
      known.selection = { report: activity, at: now() };
      known.shownLast = activity.sessionId;
      known.writtenTo.clear();
    }
    enqueue(known, activity);
  }

  function enqueue(known: Known, activity: ConversationActivity): void {
    known.queue.push(activity);
    known.sending ??= sendAll(known);
  }

  async function sendAll(known: Known): Promise<void> {
    for (let [next] = known.queue; next && isCurrent(known); [next] = known.queue) await send(known, next);
    known.sending = undefined;
    onChange();
  }

  async function send(known: Known, activity: ConversationActivity): Promise<void> {
    let record: RingTarget | undefined;
    try {
      const deviceId = await deps.deviceId();
      if (!isCurrent(known)) return;
      record = readRingTarget(await api.reportConversation(deviceId, activity));
    } catch (failure) {
      console.warn('[current-conversation] report failed:', describeError(failure));
      if (known.selection?.report === activity && failureOf(failure) === 'refused')
        known.selection = undefined;
      return;
    } finally {
      known.queue.shift();
    }
    if (known.selection?.report === activity) known.selection = undefined;
    if (activity.kind !== 'renew' && record) known.ownSetAt = record.setAt;
    adopt(known, record);
  }

  function adopt(known: Known, record: RingTarget | undefined): void {
    if (!isCurrent(known)) return;
    const { answer, selection } = known;
    // After a start, what one window was left at doesn't lead the others away from where they were left.
    if (!answer && record?.target && deps.isOnScreen(record.target.sessionId)) known.ownSetAt = record.setAt;
    const gain = answer ? (record?.version ?? 0) - (answer.record?.version ?? 0) : 1;
    if (gain >= 0) known.answer = { record: gain > 0 ? record : answer?.record, at: now() };

    const queued = selection !== undefined && known.queue.includes(selection.report);
    const fate =
      selection && settleSelect({ ...selection, queued, ownSetAt: known.ownSetAt }, known.answer?.record);
    if (fate === 'drop') known.selection = undefined;
    if (selection && fate === 'resend') enqueue(known, selection.report);
    if (gain > 0 || fate === 'drop') onChange();
  }

  function movedOn(shownId?: string): MovedOn {
    const { queue, answer, selection, writtenTo, shownLast = shownId, ownSetAt } = fence();
    const isPicked = shownId !== undefined && selection?.report.sessionId === shownId;
    if (queue.length > 0 || !answer || isPicked) return undefined;
    const active = activeNow(answer.record, answer.at);
    if (active.kind !== 'target') return active.kind === 'main' ? 'main' : undefined;
    const { sessionId } = active.target;
    if (sessionId === shownId) writtenTo.delete(sessionId);
    if (sessionId === shownId || sessionId === NEW_CHAT) return undefined;
    if (shownId === undefined || shownId !== shownLast || !writtenTo.has(sessionId)) {
      return answer.record?.setAt === ownSetAt ? { ...active.target, chosenHere: true } : active.target;
    }
    // Writing to a thread with "@", or in a pane, is not going there: the user is still where the window is.
    report({ kind: 'shown', sessionId: shownId });
    return undefined;
  }

  return {
    report,
    movedOn,
    async renew(sessionId, sendNow) {
      const known = fence();
      const active = known.answer && activeNow(known.answer.record, known.answer.at);
      const holds = active?.kind === 'target' && active.target.sessionId === sessionId;
      // The clock may have been set back since.
      const isDue = Math.abs(now() - known.renewedAt) >= RENEW_EVERY_MS / 2;
      if (sendNow || (isDue && (holds || known.selection))) {
        known.renewedAt = now();
        report({ kind: 'renew', sessionId });
        await known.sending;
      }
      return movedOn(sessionId);
    },
    async refresh() {
      const known = fence();
      adopt(known, readRingTarget(await api.getCurrentConversation()));
    },
    close() {
      held = undefined;
    },
  };
}
