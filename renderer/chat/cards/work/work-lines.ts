/** Where a piece of work stands, in one line. */
import type { AgentsComputer } from '../../../../main/agents/computer/agents-status.ts';
import type { AgentTurn } from '../../../../main/conversation/events/agent-turn.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import { previewLine } from '../../../../main/conversation/threads/preview-line.ts';
import { type TovraMessage, tovraErrorText } from '../../../../main/conversation/threads/tovra.ts';
import type { WorkCard, WorkCardPoint } from '../../../../main/library/transcript/work-card.ts';
import type { TurnPresentation } from '../../../conversation/turn/status/turn-presentation.ts';
import { onComputer, onThis } from '../../../kit/formats/device-wording.ts';
import { pausedLine } from '../../../kit/formats/time.ts';
import { waitingFor } from '../../../kit/threads/waiting-for.ts';
import { t } from '../../../kit/translator.ts';

/**
 * The shell draws 'working' and 'spinner' with components of their own and passes the other names
 * to Icon, so a new name must be one that Icon knows or get its own branch there.
 */
export interface WorkLine {
  icon: 'check' | 'clock' | 'cloudOff' | 'moon' | 'stopSolid' | 'warning' | 'spinner' | 'working';
  text: string;
}

/** A row of the core's list, or as much of one as a chat knows by itself. */
export type CardConversation = Pick<AgentConversationRow, 'sessionId' | 'provider' | 'title'> &
  Partial<AgentConversationRow>;

/** What a conversation's row doesn't say. */
export interface WorkFacts {
  computer?: Pick<AgentsComputer, 'name' | 'asleep'>;
  /** How its usage limit reads, when the newest turn ended at one. */
  pause?: TurnPresentation;
  stopping: boolean;
  /**
   * While the card is open, the line leaves the preview out.
   */
  open: boolean;
  now: number;
}

/**
 * Looked up once as the module loads, like the two tables below, and not at each drawing.
 */
export const NOT_ON_THIS_MAC = onThis(t('work.not-on-this-mac'));

const OUTCOME_LABEL = { failed: t('work.failed'), unknown: t('work.unknown'), stopped: t('work.stopped') };

/**
 * The Record type makes a new point without a line here a compile error.
 */
const POINT_LINE: Record<WorkCardPoint, WorkLine> = {
  handed_off: { icon: 'clock', text: t('work.working') },
  needs_you: { icon: 'warning', text: t('work.point.needs-you') },
  done: { icon: 'check', text: t('work.finished') },
  failed: { icon: 'warning', text: OUTCOME_LABEL.failed },
  unverified: { icon: 'warning', text: OUTCOME_LABEL.unknown },
  news: { icon: 'clock', text: t('work.point.news') },
};

/**
 * The first match wins, so the order is the rule. States that overlap are settled by it: a row
 * that is running, being stopped and on a sleeping computer gets the spinner, since stopping is
 * asked before sleep.
 */
export function agentLine(
  row: CardConversation,
  { computer, pause, stopping, open, now }: WorkFacts,
): WorkLine {
  if (row.stopUnconfirmed) return line('warning', t('work.stop-unconfirmed'));
  if (row.offline) return line('cloudOff', waitingFor(computer?.name), t('agent.away.back'));
  if (row.paused) {
    const { text, detail } = pausedLine(row.paused.resetsAt, now);
    return line('clock', text, detail);
  }
  if (stopping) return line('spinner', t('agent.turn.stopping'));
  if (row.running && computer?.asleep)
    return line('moon', onComputer(t('agent.away.asleep'), computer.name), t('agent.away.wakes'));
  if (row.running) return line('working', t('work.working'));
  // Must come before the outcome: a turn that ended at a usage limit also has the outcome 'failed'
  // and would otherwise read as a plain failure. A pause without a status falls through.
  if (pause?.status) return line(pause.status.icon ?? 'clock', pause.status.text, pause.status.detail);
  if (row.outcome)
    return line(row.outcome === 'stopped' ? 'stopSolid' : 'warning', OUTCOME_LABEL[row.outcome]);
  // Reached when nothing above applies. An open card, or a missing or empty preview, gives the
  // finished text.
  return line('check', (!open && row.preview) || t('work.finished'));
}

/** What can be done about work that waits, and for which of its tasks. */
export function waitingAction(
  { offline, paused, currentTaskId, limited }: CardConversation,
  pause: TurnPresentation | undefined,
): { control: 'cancel' | 'remind' | 'continue'; taskId: string } | undefined {
  // The two cases name different tasks. With currentTaskId 'next' and limited.taskId 'last', a
  // paused row cancels 'next', while a limit that has run out continues 'last'. Other controls of
  // the pause, or a pause without a limited task, give undefined.
  if ((offline || paused) && currentTaskId) return { control: 'cancel', taskId: currentTaskId };
  const control = pause?.control;
  if (limited && (control === 'remind' || control === 'continue')) return { control, taskId: limited.taskId };
}

/**
 * The failed and user cases return first, which leaves an answer whose text can be previewed. A
 * newest message from the user means that the reply is still awaited.
 */
export function tovraLine(last: TovraMessage, open: boolean): WorkLine {
  if (last.kind === 'failed') return line('warning', tovraErrorText(t, last.code, last.message));
  if (last.kind === 'user') return line('clock', t('work.waiting-tovra'));
  return line('check', open ? t('work.finished') : previewLine(last.text));
}

/**
 * A missing or empty summary leaves the point's text alone. Point 'failed' with 'No **access**'
 * becomes 'Failed · No access'.
 */
export function pointLine({ point, summary }: Pick<WorkCard, 'point' | 'summary'>): WorkLine {
  const { icon, text } = POINT_LINE[point];
  return line(icon, text, summary && previewLine(summary));
}

/** Whether the turn's end counts as a reply that the user has yet to read. */
export function stampsReply({ status, stopConfirmed }: Pick<AgentTurn, 'status' | 'stopConfirmed'>): boolean {
  // A stop counts only when stopConfirmed is exactly false; an undefined value doesn't.
  return status === 'completed' || status === 'failed' || (status === 'stopped' && stopConfirmed === false);
}

/**
 * The separator appears only with a detail that isn't empty, so callers can pass an optional one
 * unchecked.
 */
function line(icon: WorkLine['icon'], text: string, detail?: string): WorkLine {
  return { icon, text: detail ? `${text} · ${detail}` : text };
}
