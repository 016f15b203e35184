/*
 * Joins one agent conversation with the computer it runs on, the usage limit there and the stops
 * under way, and hands CardShell a status line, buttons and a body. Each step builds on the one
 * before: the computer gives the limit, the limit the pause, and the pause the waiting action. Any
 * of them may come out empty, and the card then leaves out what depends on it.
 */
import { useState } from 'react';
import { useChangesPane } from '../../../conversation/changes/changes-pane-context.ts';
import { Decided } from '../../../conversation/requests/decide.tsx';
import { CONTROL_CLASS, CONTROL_LABEL } from '../../../conversation/turn/status/turn-controls.ts';
import { limitPresentation } from '../../../conversation/turn/status/turn-presentation.ts';
import { ChangesChip } from '../../../conversation/turn/work-summary.tsx';
import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { useNow } from '../../../kit/page/use-now.ts';
import { useAgentsStatus } from '../../../kit/status/agents.ts';
import { limitOn } from '../../../kit/usage/limit-on.ts';
import { canStop } from '../../../work/tray/rules/tray-entries.ts';
import { useStopTurns } from '../../../work/tray/use-stop-turns.ts';
import { AgentBody } from './agent-body.tsx';
import { CardShell, type ShellInputs } from './card-shell.tsx';
import { agentLine, type CardConversation, type WorkLine, waitingAction } from './work-lines.ts';

interface AgentWorkCardProps extends ShellInputs {
  conversation: CardConversation;
  source: string;
  /**
   * False leaves out the card's own buttons and the line worked out here. A line or actions passed
   * in still show.
   */
  status: boolean;
  line?: WorkLine;
}

export function AgentWorkCard(props: AgentWorkCardProps) {
  const { conversation, source, status, line, actions, ...shell } = props;
  // The conversation is spread last, so the values before it only fill in for fields it doesn't
  // have.
  const row = { running: false, needsYou: 0 as const, stopUnconfirmed: false, ...conversation };
  const { sessionId, provider, limited } = row;
  const [open, setOpen] = useState(false);
  const { devices, thisMacId } = useAgentsStatus();
  const stops = useStopTurns();

  // A conversation without a deviceId is taken to be on this Mac.
  const computer = devices.find(({ deviceId }) => deviceId === (row.deviceId ?? thisMacId));
  const limit = computer && limitOn(computer, provider, limited?.model);
  // Without a limit or a time for its reset this passes undefined, which counts as 0, a moment
  // long past, and asks for no further drawing.
  const now = useNowUntil(limited && limit?.resetsAt);
  const pause = limited && limitPresentation(limited.reminder === true, now, limit);
  const stopping = stops.stopping(row);
  const waiting = waitingAction(row, pause);
  // Called whatever status says, since it is a hook; the chip is shown only with the other
  // buttons.
  const changesChip = useChangesChip(row);

  // Entries that don't apply come out empty and React skips them. The key of the waiting button
  // holds its control and task, so a new action gets a fresh button and not one still disabled
  // from the last. Stop is missing while a stop is under way or the computer sleeps.
  const own = [
    waiting && (
      <WaitingButton key={`${waiting.control}:${waiting.taskId}`} sessionId={sessionId} {...waiting} />
    ),
    pause?.confirmed && <Decided key="confirmed">{pause.confirmed}</Decided>,
    canStop(row) && !stopping && !computer?.asleep && (
      <Button key="stop" size="small" onClick={() => stops.stop([row])}>
        {CONTROL_LABEL.stop}
      </Button>
    ),
    changesChip,
  ];
  const device = computer && { name: computer.name, asleep: computer.asleep, limit };
  return (
    <CardShell
      {...shell}
      provider={provider}
      source={source}
      title={row.title}
      line={line ?? (status ? agentLine(row, { computer, pause, stopping, open, now }) : undefined)}
      unread={row.unread}
      open={open}
      onToggle={() => setOpen(!open)}
      actions={
        <>
          {status && own}
          {actions}
        </>
      }
      body={<AgentBody sessionId={sessionId} device={device} onOpen={shell.onOpen} />}
    />
  );
}

/** The time, which draws the card again until the moment has passed. */
function useNowUntil(moment = 0): number {
  const now = Date.now();
  // Only causes the drawings. The time itself is read anew above on each of them, and once it
  // reaches the moment this turns false.
  useNow(moment > now);
  return now;
}

function useChangesChip({ sessionId, changes }: CardConversation) {
  const pane = useChangesPane();
  if (!pane || !changes) return undefined;
  const { taskId } = changes;
  // The files tab of the same task doesn't count as showing the changes, so the chip isn't pressed
  // then.
  const pressed = pane.shown?.taskId === taskId && pane.shown.tab !== 'files';
  return (
    <ChangesChip
      key="changes"
      totals={changes}
      pressed={pressed}
      onClick={() => pane.open({ sessionId, taskId })}
    />
  );
}

/**
 * Takes what waitingAction returns, so that its result can be spread onto the button.
 */
type WaitingButtonProps = NonNullable<ReturnType<typeof waitingAction>> & { sessionId: string };

/** Stays pressed until the core reports the conversation anew: a second "Continue" before that would be sent too. */
function WaitingButton({ sessionId, control, taskId }: WaitingButtonProps) {
  const { agents } = useApi();
  const [sent, setSent] = useState(false);
  // Building this table calls nothing: the control picks one function, and press runs it. To
  // continue, the button's own label is sent to the agent.
  const act = {
    cancel: () => agents.stop(sessionId, taskId),
    remind: () => agents.remind(sessionId, taskId),
    continue: () => agents.send(sessionId, CONTROL_LABEL.continue),
  }[control];

  function press() {
    // Set before the call, so the button is disabled while the answer is awaited. Only "continue"
    // is held; cancel and remind can be pressed again. A failure frees the button, while success
    // leaves it disabled until another action replaces it.
    setSent(control === 'continue');
    act().catch(() => setSent(false));
  }
  return (
    <Button kind={CONTROL_CLASS[control]} size="small" disabled={sent} onClick={press}>
      {CONTROL_LABEL[control]}
    </Button>
  );
}
