/** A conversation in the tray. Its group decides its sign, its words and what it offers. */
import { memo, type ReactNode } from 'react';
import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { Dot } from '../../../kit/feedback/dot.tsx';
import { NeedsYouCount } from '../../../kit/feedback/needs-you-count.tsx';
import { useNow } from '../../../kit/page/use-now.ts';
import { computerName } from '../../../kit/threads/computer-name.ts';
import { endCardId } from '../../../kit/threads/conversation-rows.ts';
import { t } from '../../../kit/translator.ts';
import { stateText } from '../../plans/rules/step-words.ts';
import { StateSign } from '../../state-sign.tsx';
import { askOf, doneLine, rowFailed, trayName, waitingText, workingText } from '../rules/row-words.ts';
import { canStop, type EndedStep, type TrayGroup } from '../rules/tray-entries.ts';
import { NeedsActions, NeedsWords } from './needs-actions.tsx';
import { RowLine, WhenNear } from './row-line.tsx';
import { RowName } from './row-name.tsx';
import { StepControls, useStepActions } from './step-controls.tsx';
import styles from './tray-row.module.css';

/**
 * The row is memoized on these props, so a caller that passes new onStop or onOpen functions on
 * each render makes every row draw again.
 */
interface TrayRowProps {
  row: AgentConversationRow;
  group: TrayGroup;
  agents: AgentsStatus;
  proposalsOn: boolean;
  linked: boolean;
  stopping: boolean;
  /** The plan's step that failed or was stopped in it: the row then offers that step again. */
  ended?: EndedStep;
  onStop: (rows: readonly AgentConversationRow[]) => void;
  onOpen: (sessionId: string) => void;
}

/**
 * What depends on the group; the name, the mark and the opening of the row are the same for all
 * groups and are set in TrayRow.
 */
interface RowParts {
  lead: ReactNode;
  status: ReactNode;
  whole?: boolean;
  children?: ReactNode;
}

/**
 * Draws the group's parts as they are, unless the conversation holds an ended step: then only the
 * group's sign is kept, and the step's words and its retry button replace the rest.
 */
export const TrayRow = memo(function TrayRow(props: TrayRowProps) {
  const { row, agents, proposalsOn, linked, ended, onOpen } = props;
  // A hook can't be called conditionally, so a row without an ended step passes an empty plan id,
  // and its actions go unused.
  const actions = useStepActions(ended?.plan.id ?? '');
  const parts = partsOf(props);
  const line = {
    id: endCardId(row.sessionId),
    provider: row.provider,
    name: <RowName row={row} proposalsOn={proposalsOn} />,
    hint: trayName(row, proposalsOn),
    linked,
    onOpen: () => onOpen(row.sessionId),
  };
  if (!ended) return <RowLine {...line} {...parts} />;

  const { plan, step } = ended;
  // A retry that fails shows its error first. Otherwise any step status but 'failed' reads as
  // stopped.
  const status = actions.error ?? stateText(step.status === 'failed' ? 'failed' : 'stopped');
  return (
    <RowLine {...line} lead={parts.lead} status={status}>
      <StepControls
        step={{ id: step.id, provider: step.provider, deviceId: row.deviceId }}
        startLabel={t('proposals.draft.retry')}
        {...{ plan, agents, actions }}
      />
    </RowLine>
  );
});

/**
 * A plain function called during render, not a component, so no hook may be called in its
 * branches; what needs one, such as the running time, is a component of its own.
 */
function partsOf({ row, group, agents, stopping, onStop, onOpen }: TrayRowProps): RowParts {
  switch (group) {
    // The words and the buttons both work from the row's ask. If that ask holds a command, whole
    // is set, so the command is shown uncut.
    case 'needs':
      return {
        lead: <NeedsYouCount count={row.needsYou} failed={rowFailed(row)} place="row" />,
        status: <NeedsWords row={row} />,
        whole: askOf(row)?.command !== undefined,
        children: <NeedsActions row={row} onOpen={() => onOpen(row.sessionId)} />,
      };
    case 'working':
      // While a stop is under way the row offers no stop button, so the same stop can't be asked
      // for twice from here.
      if (stopping) return { lead: <StateSign sign="spinner" />, status: t('agent.turn.stopping') };
      return {
        lead: <StateSign sign="working" />,
        status: <WorkingWords row={row} />,
        children: canStop(row) && (
          <WhenNear>
            <Button kind="quiet" size="small" onClick={() => onStop([row])}>
              {t('agent.stop')}
            </Button>
          </WhenNear>
        ),
      };
    // A pause decides the sign even if the computer is offline too. A row without a device id
    // passes that missing id on in place of a computer's name.
    case 'waiting':
      return {
        lead: <StateSign sign={row.paused ? 'clock' : 'cloudOff'} />,
        status: waitingText(row, row.deviceId && computerName(agents, row.deviceId)),
      };
    // The dot for an unread reply is a bare shape, so its label carries the meaning for screen
    // readers; a row that has been read gets no children.
    case 'done': {
      const { icon, words } = doneLine(row);
      return {
        lead: <StateSign sign={icon} />,
        status: words,
        children: row.unread && (
          <span className={styles.unread} role="img" aria-label={t('work.new-reply')}>
            <Dot tone="accent" />
          </span>
        ),
      };
    }
  }
}

/** How long something has been at work: only these words are drawn again each second. */
function WorkingWords({ row }: { row: AgentConversationRow }) {
  // The comparison is with undefined, so a start time of 0 still counts as started. Without a
  // start time useNow is told false, as there is no duration to keep up to date.
  return workingText(row, useNow(row.startedAt !== undefined));
}
